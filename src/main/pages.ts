/** How every part of the main process speaks to the windows' pages. The shell connects it to real windows. */
import type { NoticeName, NoticePayload, PayloadArgs } from '#shared/messages.ts';
import type { WindowKind } from '#shared/windows.ts';

type Deliver = (to: WindowKind | 'all', name: NoticeName, payload: unknown) => void;

let deliver: Deliver = () => {};

/** Answers how to disconnect again. */
export const connectPages = (next: Deliver): (() => void) => {
  deliver = next;
  return () => {
    if (deliver === next) deliver = () => {};
  };
};

/** Sends to one window's page; a missing or destroyed window is skipped. */
export const notify = <N extends NoticeName>(
  to: WindowKind,
  name: N,
  ...[payload]: PayloadArgs<NoticePayload<N>>
) => deliver(to, name, payload);

export const broadcast = <N extends NoticeName>(name: N, ...[payload]: PayloadArgs<NoticePayload<N>>) =>
  deliver('all', name, payload);
