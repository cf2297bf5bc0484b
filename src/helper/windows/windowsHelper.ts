import { ALT, CONTROL, SHIFT, SUPER } from '#shared/accelerator.ts';
import { createChords, type KeyMap, type Send } from '../chords.ts';
import type { Commands } from '../mainProcess.ts';
import type { KeyboardNews } from './keyboardThread.ts';

const MODIFIERS = new Map([
  [0xa0, SHIFT],
  [0xa1, SHIFT],
  [0xa2, CONTROL],
  [0xa3, CONTROL],
  [0xa4, ALT],
  [0xa5, ALT],
  [0x5b, SUPER],
  [0x5c, SUPER],
]);

/** The program's own shortcuts do for all other chords. */
const keyMap: KeyMap = { modifierOf: (key) => MODIFIERS.get(key) ?? 0, find: () => undefined };

const LOOKS_EVERY_MS = 250;

interface Needs {
  send: Send;
  /** Whether the system has the key for pressed, whatever was told of it. */
  isDown(key: number): boolean;
  /** Lets keys go as if the user did. */
  release(keys: readonly number[]): void;
  /** The Windows key is down, and will not have been pressed for the start menu. */
  keepStartMenuClosed(): void;
}

export const createWindowsHelper = ({ send, isDown, release, keepStartMenuClosed }: Needs) => {
  const chords = createChords({
    keyMap: () => keyMap,
    send(kind, fields) {
      send(kind, fields);
      if (kind === 'ptt-down') keepStartMenuClosed();
    },
  });

  const pressedAt = new Map<number, number>();
  /** What the system says of a key may be a little old. */
  const isFresh = (key: number) => Date.now() - (pressedAt.get(key) ?? 0) < LOOKS_EVERY_MS;
  /** Nobody hears of keys that come up on the locked screen, or over a program with more rights. */
  const forgetReleased = () => {
    for (const key of chords.held()) if (!isFresh(key) && !isDown(key)) chords.key(key, false);
  };
  let looking: NodeJS.Timeout | undefined;
  const lookWhileHeld = () => {
    looking ??= setInterval(() => {
      forgetReleased();
      if (chords.held().length > 0) return;
      clearInterval(looking);
      looking = undefined;
    }, LOOKS_EVERY_MS);
  };

  const letGo = () => {
    const held = chords.held();
    release(held);
    for (const key of held) chords.key(key, false);
  };

  return {
    hear(news: Extract<KeyboardNews, { key: number } | { session: number }>) {
      if ('session' in news) {
        for (const key of chords.held()) chords.key(key, false);
        send('session-change');
        return;
      }
      const { key, down } = news;
      if (down) {
        if (!chords.held().includes(key)) send('kbd-activity');
        pressedAt.set(key, Date.now());
        forgetReleased();
        lookWhileHeld();
      }
      chords.key(key, down);
    },
    commands: { 'force-release': letGo, 'release-keys-for-paste': letGo } satisfies Commands,
  };
};
