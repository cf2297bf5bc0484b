import type { ForegroundWindowRef } from './foregroundWindow.ts';

/**
 * Holds the keys that the user presses while an application is still fetching what it was told to paste. They wait in
 * the system's own queue and arrive behind the text, each once and in order.
 */
export interface KeyHold {
  /**
   * Connects, where that is still to be done: before a text is put on the clipboard, and never while the display is
   * held for this program.
   */
  prepare(): void;
  /**
   * An application that has copied itself may paste its own text as long as it hasn't heard that something else lies
   * on the clipboard. Settles once it has; at once for everybody else.
   */
  untilLossHeard(target: ForegroundWindowRef | null): Promise<void>;
  /**
   * What `begin` must know. To be called first: a key that came while it asks would overtake the text. False when the
   * user holds a key by now that would make another chord of the paste keys.
   */
  aim(): boolean;
  /**
   * To be called right after the paste keys, while nobody else changes anything on the display. With false the keys wait
   * in another way, and only what the application asks from now on counts for this paste.
   */
  begin(holds?: boolean): void;
  /**
   * Settles once the application has its text and the keys go on, or after a while without a question for it. One that
   * hangs gets longer, and so does a page that is busy, unless it isn't to be waited for. Answers whether it is certain
   * that it has the text. `inField`: somebody has just typed there. `onLate` hears when what waits in another way should
   * go on.
   */
  untilPasted(
    target: ForegroundWindowRef | null,
    options?: { byPage?: boolean; inField?: boolean; onLate?: (() => void) | undefined },
  ): Promise<boolean>;
  /** Whether keys went on before the application asked for its last text: they may stand in front of it. */
  wasOvertaken(): boolean;
  /** To be called right after keys for it. Answers whether it has read them by now: one that hangs acts on them later. */
  patienceWith(target: ForegroundWindowRef | null): () => boolean;
  /** The last one may have hung since it asked: before something else comes onto the clipboard. */
  untilTextUsed(): Promise<void>;
  /** While an application hangs that was told to paste: until it has done so. Else null. */
  untilAwake(): Promise<void> | null;
  /** Whether this client, as X11 numbers them, has got a text from the clipboard since then. */
  hasReadSince(client: number, time: number): boolean;
  /** Whether it asks no more, either: browsers look at the clipboard again before they use the text. */
  isAtRest(): boolean;
  /** To be called before the next text comes onto the clipboard. */
  expectText(): void;
  /** Whether anybody has asked for it, or does so within that time; true where nobody can tell. */
  isTaken(withinMs: number): Promise<boolean>;
  /**
   * Holds them from `begin` on, or from now on, such as for a window of ours that is on its way. The latest wish counts.
   */
  until(isOver: () => boolean): Promise<void>;
  /** Whatever was held has arrived when this returns. */
  letGo(): void;
}

/** For systems in which the application reads the clipboard before the next key. */
export const noKeyHold: KeyHold = {
  prepare() {},
  untilLossHeard: () => Promise.resolve(),
  aim: () => true,
  begin() {},
  untilPasted: () => Promise.resolve(false),
  wasOvertaken: () => false,
  patienceWith: () => () => true,
  untilTextUsed: () => Promise.resolve(),
  untilAwake: () => null,
  hasReadSince: () => false,
  isAtRest: () => true,
  expectText() {},
  isTaken: () => Promise.resolve(true),
  until: () => Promise.resolve(),
  letGo() {},
};
