/** What the areas of the main process answer to pages; `main.ts` composes them into one complete table. */
import type {
  RequestAnswer,
  RequestName,
  RequestPayload,
  SendName,
  SendPayload,
  SyncAnswer,
  SyncName,
} from '#shared/messages.ts';
import type { WindowKind } from '#shared/windows.ts';

/** The window whose page sent the message. */
export interface Sender {
  window: WindowKind;
}

export type RequestHandlers = {
  [N in RequestName]: (
    payload: RequestPayload<N>,
    sender: Sender,
  ) => RequestAnswer<N> | Promise<RequestAnswer<N>>;
};
export type SendHandlers = { [N in SendName]: (payload: SendPayload<N>, sender: Sender) => void };
export type SyncHandlers = { [N in SyncName]: (sender: Sender) => SyncAnswer<N> };

/** Those of the keyboard self-test: only in test mode does anybody answer them. */
export type TestRequest = Extract<RequestName, `test${string}`>;

/** An area's share: `export const cacheRequests = {...} satisfies Partial<RequestHandlers>`. */
export interface AllHandlers {
  requests: Omit<RequestHandlers, TestRequest> & Partial<Pick<RequestHandlers, TestRequest>>;
  sends: SendHandlers;
  syncs: SyncHandlers;
}
