/** How a page speaks with the main process. In a plain browser, where there is no bridge, nothing fails. */
import type {
  NoticeName,
  NoticePayload,
  PayloadArgs,
  RequestAnswer,
  RequestName,
  RequestPayload,
  SendName,
  SendPayload,
} from '#shared/messages.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';

export const windowBridge = (): WindowBridge | undefined =>
  (globalThis as { tandrivel?: WindowBridge }).tandrivel;

/** Rejects when the main process's handler failed; answers nothing without a bridge. */
export const request = async <N extends RequestName>(
  name: N,
  ...payload: PayloadArgs<RequestPayload<N>>
): Promise<RequestAnswer<N> | undefined> => windowBridge()?.api.invoke(name, ...payload);

/** Never rejects: a failure, or null for an answer, gives the fallback. */
export async function ask<N extends RequestName>(
  name: N,
  ...payload: PayloadArgs<RequestPayload<N>>
): Promise<RequestAnswer<N> | undefined>;
export async function ask<N extends RequestName, Fallback>(
  name: N,
  payload: RequestPayload<N>,
  fallback: Fallback,
): Promise<NonNullable<RequestAnswer<N>> | Fallback>;
export async function ask(name: RequestName, payload?: unknown, fallback?: unknown): Promise<unknown> {
  try {
    return (await request(name, payload as never)) ?? fallback;
  } catch {
    return fallback;
  }
}

export const tell = <N extends SendName>(name: N, ...payload: PayloadArgs<SendPayload<N>>): void => {
  try {
    windowBridge()?.api.send(name, ...payload);
  } catch {
    // The main process is going away; so will the page.
  }
};

/** Answers how to end this subscription. */
export const listen = <N extends NoticeName>(
  name: N,
  listener: (payload: NoticePayload<N>) => void,
): (() => void) => windowBridge()?.api.receive(name, listener) ?? (() => {});
