/** Hears every key of the desktop, and says so only when a chord is pressed that somebody asked for. */
import { CONTROL, type KeyChord, readAccelerator, SUPER } from '#shared/accelerator.ts';

/** The keyboard as it is set up now; codes are the system's own numbers of the keys. */
export interface KeyMap {
  /** The modifier that the key is, as X11 numbers them; 0 for any other key. */
  modifierOf(code: number): number;
  /** The key that types the symbol, with what has to be held for it. */
  find(chord: KeyChord): { code: number; modifiers: number } | undefined;
}

export type Send = (eventType: string, fields?: Record<string, unknown>) => void;

/** Held to speak. */
const SPEAK = CONTROL | SUPER;
/** The locks and their like, which no chord asks for. */
const IGNORED = 2 | 16 | 32;
/** A key that joins the held modifiers this soon makes another chord of them, such as Ctrl+Super+Left. */
const JOINS_WITHIN_MS = 250;
const AI_ENHANCE = 'Ctrl+Alt+K';

export interface Chords {
  key(code: number, down: boolean): void;
  /** A key that is down from before. */
  noteHeld(code: number): void;
  held(): readonly number[];
  watch(id?: string, accelerator?: string): void;
  unwatch(id?: string): void;
  unwatchAll(): void;
}

interface Parts {
  keyMap(): KeyMap;
  send: Send;
  now?: () => number;
}

export const createChords = ({ keyMap, send, now = Date.now }: Parts): Chords => {
  const held = new Set<number>();
  const watched = new Map<string, KeyChord>();
  const aiEnhance = readAccelerator(AI_ENHANCE)!;
  let speakingSince: number | null = null;

  const heldModifiers = () => {
    const { modifierOf } = keyMap();
    return [...held].reduce((all, code) => all | modifierOf(code), 0) & ~IGNORED;
  };
  const onlyModifiers = () => [...held].every((code) => keyMap().modifierOf(code) !== 0);

  const endSpeaking = () => {
    speakingSince = null;
    send('ptt-up');
  };

  const pressed = (code: number) => {
    if (speakingSince !== null) {
      if (now() - speakingSince < JOINS_WITHIN_MS) endSpeaking();
      return;
    }
    const modifiers = heldModifiers();
    if (keyMap().modifierOf(code)) {
      if (modifiers !== SPEAK || !onlyModifiers()) return;
      speakingSince = now();
      send('ptt-down', { heldMs: 0 });
      return;
    }
    const isPressed = (chord: KeyChord) => {
      const key = keyMap().find(chord);
      return key?.code === code && key.modifiers === modifiers;
    };
    if (isPressed(aiEnhance)) send('ai-enhance-down');
    for (const [id, chord] of watched) if (isPressed(chord)) send('hotkey-down', { id });
  };

  return {
    key(code, down) {
      if (!down) {
        held.delete(code);
        if (speakingSince !== null && (heldModifiers() & SPEAK) !== SPEAK) endSpeaking();
        return;
      }
      // A held key repeats itself.
      if (held.has(code)) return;
      held.add(code);
      pressed(code);
    },
    noteHeld: (code) => held.add(code),
    held: () => [...held],
    watch(id = '', accelerator = '') {
      const chord = readAccelerator(accelerator);
      if (chord) watched.set(id, chord);
      else watched.delete(id);
      send(chord ? 'hotkey-watch-ok' : 'hotkey-watch-unsupported', { id, chord: accelerator });
    },
    unwatch: (id = '') => watched.delete(id),
    unwatchAll: () => watched.clear(),
  };
};
