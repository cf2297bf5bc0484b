/** A server call as a row: its family of actions and the request. */
import { errorMessage } from '#shared/plainError.ts';
import { staticT } from '#shared/translate.ts';
import { setSnackbarMessage } from './actions/setSnackbarMessage.ts';
import type { ActionFamily } from './actionTypes.ts';
import type { Reply, Wrapped } from './apiClient.ts';
import { newerRecord } from './requestPolicy.ts';
import type { AppThunk } from './store.ts';
import { activeLocale } from './translation.tsx';

/** The server answered, but not with what was asked for. No rule of the client has told the user. */
export class UnreadableAnswer extends Error {}

interface Options<Args extends unknown[], Body, PassOn extends boolean> {
  /** The slice's flag for this call: sent as true with the request, as false with a failure. */
  loading?: string;
  /** The caller hears of a failure; without it the caller gets nothing and the user the snackbar. */
  passOn?: PassOn;
  /** Tells by the arguments that nobody is to see this call loading. */
  isQuiet?: (...args: Args) => boolean;
  /** What the slice gets in place of the whole reply. */
  payload?: (reply: Reply<Body>, ...args: Args) => unknown;
}

export const serverAction =
  <Args extends unknown[], Body = Wrapped, PassOn extends boolean = false>(
    family: ActionFamily,
    call: (...args: Args) => Promise<Reply<Body>>,
    { loading = 'loading', passOn, isQuiet, payload }: Options<Args, Body, PassOn> = {},
  ) =>
  (...args: Args): AppThunk<Promise<PassOn extends true ? Reply<Body> : Reply<Body> | undefined>> =>
  async (dispatch, getState) => {
    const flag = (on: boolean) => ({ [loading]: on });
    dispatch({ type: `${family}_REQUEST`, payload: flag(!isQuiet?.(...args)) });
    let reply: Reply<Body>;
    try {
      reply = await call(...args);
    } catch (error) {
      dispatch({ type: `${family}_ERROR`, payload: flag(false) });
      if (error instanceof UnreadableAnswer) {
        const text = staticT(activeLocale(getState()), 'header.genericServerError');
        dispatch(setSnackbarMessage(text, 'error'));
      }
      // Whoever names the version that they replace wants to see the newer one.
      if (passOn || newerRecord(error)) throw error;
      console.warn(`[api] ${family} failed: ${errorMessage(error)}`);
      return undefined as never;
    }
    dispatch({ type: `${family}_SUCCESS`, payload: payload ? payload(reply, ...args) : reply });
    return reply;
  };
