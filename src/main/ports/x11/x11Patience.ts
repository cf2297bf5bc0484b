import type { ForegroundWindowRef } from '../foregroundWindow.ts';
import type { X11Pings } from './x11Pings.ts';
import { clientOf, type SelectionNews } from './x11SelectionNews.ts';

/** For an application that was told to paste or to copy, and may hang. */
export interface Patience {
  /** Since when the application is known to have read what it was told; null as long as it isn't. */
  awakeSince(): number | null;
  /** Whether the application answers pings, and so can tell at all. */
  knowsPings: boolean;
  /** The application has ended, or closed the window. */
  isGone(): boolean;
}

/** Those that know no pings, such as terminals, count as awake after this time. */
const SILENT_MS = 3200;
const LOOK_EVERY_MS = 200;
const REMEMBERED = 64;

/** What the clipboard's news tell of each application. */
export const x11Patience = (pings: X11Pings, isText: (target: number) => boolean) => {
  const answers = new Map<number, number>();
  const texts = new Map<number, number>();
  const pongs = new Map<number, number>();

  return {
    hear(news: SelectionNews): void {
      const now = performance.now();
      if (news.kind === 'answered') {
        const client = clientOf(news.requestor);
        answers.set(client, now);
        if (!news.refused && isText(news.target)) texts.set(client, now);
      }
      const pong = news.kind === 'message' ? pings.answeredBy(news.data) : null;
      if (pong === null) return;
      pongs.set(pong, now);
      pongs.delete(pong - REMEMBERED);
    },
    /** When the client last got something, a text or not. */
    answeredAt: (client: number): number => answers.get(client) ?? 0,
    /** When it last got a text; 0 for who never asks by itself. */
    textAt: (client: number): number => texts.get(client) ?? 0,
    /** To be called right after the keys. */
    with(target: ForegroundWindowRef | null): Patience {
      const began = performance.now();
      if (target === null || typeof target === 'bigint') {
        return { knowsPings: false, awakeSince: () => began, isGone: () => false };
      }
      const ping = pings.ping(target.x11);
      let lookedAt = began;
      let gone = false;
      return {
        knowsPings: ping !== null,
        awakeSince() {
          if (ping !== null) return pongs.get(ping) ?? null;
          return performance.now() - began < SILENT_MS ? null : began + SILENT_MS;
        },
        isGone() {
          const now = performance.now();
          if (gone || now - lookedAt < LOOK_EVERY_MS) return gone;
          lookedAt = now;
          gone = !pings.isOpen(target.x11);
          return gone;
        },
      };
    },
  };
};
