import { requestToken } from '#shared/requestToken.ts';
import type { AppDispatch, AppThunk } from './store.ts';

/** Keeps a late answer out of the store; the caller gets it all the same. */
export const reportWhile =
  <Result>(isCurrent: () => boolean, action: AppThunk<Result>): AppThunk<Result> =>
  (dispatch, getState) =>
    action(
      ((report: Parameters<AppDispatch>[0]) => (isCurrent() ? dispatch(report) : report)) as AppDispatch,
      getState,
    );

/** For what a screen shows one of at a time: the answer to the last call stays, in whatever order they arrive. */
export const reportLatest = <Args extends unknown[], Result>(
  call: (...args: Args) => AppThunk<Result>,
): ((...args: Args) => AppThunk<Result>) => {
  const calls = requestToken();
  return (...args) => reportWhile(calls.next(), call(...args));
};
