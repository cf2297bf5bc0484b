/** Takes key chords from the whole desktop. */
import koffi from 'koffi';
import { type KeyChord, SHIFT } from '#shared/accelerator.ts';
import type { XDisplay } from './xDisplay.ts';

const CAPS_LOCK = 2;
const NUM_LOCK = 16;
/** The locks count as modifiers too: a chord has to be taken with each of their states. */
const LOCKS = [0, CAPS_LOCK, NUM_LOCK, CAPS_LOCK | NUM_LOCK];
const ASYNC = 1;
const FIRST_KEYCODE = 8;
/** By then the server has heard that a key was given up. */
const FREED_WITHIN_MS = 500;
const KEYCODES = 248;

interface Key {
  keycode: number;
  modifiers: number;
}

/**
 * Whether another program holds the key. The program asks without waiting, which takes a second connection that
 * blocks for the answer, some 0.1 ms.
 */
const openProbe = () => {
  const xcb = koffi.load('libxcb.so.1');
  const cookie = koffi.struct('xcb_void_cookie_t', { sequence: 'unsigned int' });
  const connection = xcb.func('void *xcb_connect(const char *name, void *screen)')(null, null);
  const grab = xcb.func('xcb_grab_key_checked', cookie, [
    'void *',
    'uint8_t',
    'uint32_t',
    'uint16_t',
    'uint8_t',
    'uint8_t',
    'uint8_t',
  ]);
  const ungrab = xcb.func('xcb_ungrab_key_checked', cookie, ['void *', 'uint8_t', 'uint32_t', 'uint16_t']);
  const check = xcb.func('xcb_request_check', 'void *', ['void *', cookie]);
  return (root: number, { keycode, modifiers }: Key): boolean => {
    const problem = check(connection, grab(connection, 1, root, modifiers, keycode, ASYNC, ASYNC));
    if (problem) return false;
    check(connection, ungrab(connection, keycode, root, modifiers));
    return true;
  };
};

export interface KeyGrabs {
  /** Answers whether the chord was free. */
  add(chord: KeyChord, pressed: () => void): (() => void) | undefined;
}

export const keyGrabs = async (display: XDisplay): Promise<KeyGrabs> => {
  const { x, root } = display;
  const held = new Map<object, { chord: KeyChord; key: Key | undefined; pressed: () => void }>();
  let probe: ReturnType<typeof openProbe> | undefined;
  let rows: number[][] = [];
  /** Keys that were given up here, and when: the probe's connection may be faster than ours. */
  const freed = new Map<string, number>();
  const nameOf = ({ keycode, modifiers }: Key) => `${keycode} ${modifiers}`;
  const isJustFreed = (key: Key) =>
    performance.now() - (freed.get(nameOf(key)) ?? -Infinity) < FREED_WITHIN_MS;

  const readLayout = async () => {
    rows = await new Promise<number[][]>((resolve) =>
      x.GetKeyboardMapping(FIRST_KEYCODE, KEYCODES, (_, mapping) => resolve(mapping)),
    );
  };
  await readLayout();

  const find = ({ keysym, modifiers }: KeyChord): Key | undefined => {
    for (const level of [0, 1]) {
      const at = rows.findIndex((row) => row[level] === keysym);
      if (at >= 0) return { keycode: at + FIRST_KEYCODE, modifiers: modifiers | (level ? SHIFT : 0) };
    }
    return undefined;
  };

  const grab = ({ keycode, modifiers }: Key) => {
    for (const lock of LOCKS) x.GrabKey(root, 1, modifiers | lock, keycode, ASYNC, ASYNC);
  };
  const ungrab = ({ keycode, modifiers }: Key) => {
    for (const lock of LOCKS) x.UngrabKey(root, keycode, modifiers | lock);
  };

  display.onEvent((event) => {
    if (event.name === 'MappingNotify') {
      // The keys may have moved to other places. One that is given up and taken again could be pressed in between.
      void readLayout().then(() => {
        for (const entry of held.values()) {
          const key = find(entry.chord);
          if (key && entry.key && nameOf(key) === nameOf(entry.key)) continue;
          if (entry.key) ungrab(entry.key);
          entry.key = key;
          if (entry.key) grab(entry.key);
        }
      });
    }
    if (event.name !== 'KeyPress') return;
    const modifiers = (event.buttons as number) & 0xff & ~(CAPS_LOCK | NUM_LOCK);
    for (const { key, pressed } of held.values()) {
      if (!key || key.keycode !== event.keycode || key.modifiers !== modifiers) continue;
      // Until the key is up every other one would come here too: what the user types on, and what the program sends.
      x.UngrabKeyboard(0);
      return pressed();
    }
  });

  return {
    add(chord, pressed) {
      const key = find(chord);
      probe ??= openProbe();
      if (!key || !(isJustFreed(key) || probe(root, key))) return undefined;
      grab(key);
      const id = {};
      held.set(id, { chord, key, pressed });
      return () => {
        const now = held.get(id)?.key;
        held.delete(id);
        if (!now) return;
        ungrab(now);
        freed.set(nameOf(now), performance.now());
      };
    },
  };
};
