/** The helper of a system that tells of keys by its own numbers, and not always when one comes up. */
import { createChords, type KeyMap, type Send } from './chords.ts';
import type { Commands } from './mainProcess.ts';

const LOOKS_EVERY_MS = 250;

interface Needs {
  /** The system's numbers of these keys, each with the modifier that it is. */
  modifiers: ReadonlyMap<number, number>;
  send: Send;
  /** Whether the system has the key for pressed, whatever was told of it. */
  isDown(key: number): boolean;
  /** Lets keys go as if the user did. */
  release(keys: readonly number[]): void;
  /** The chord is held, and its keys shall do nothing else. */
  onSpeak?(): void;
}

export type ChordNews = { key: number; down: boolean } | { session: number };

export const createChordHelper = ({ modifiers, send, isDown, release, onSpeak }: Needs) => {
  /** The program's own shortcuts do for all other chords. */
  const keyMap: KeyMap = { modifierOf: (key) => modifiers.get(key) ?? 0, find: () => undefined };
  const chords = createChords({
    keyMap: () => keyMap,
    send(kind, fields) {
      send(kind, fields);
      if (kind === 'ptt-down') onSpeak?.();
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
    hear(news: ChordNews) {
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
