import { expect, test } from 'vitest';
import { createChords } from './chords.ts';
import { keyMapOf } from './keyMap.ts';

const CTRL = 37;
const SUPER = 133;
const SHIFT = 50;
const CAPS = 66;
const K = 45;

const symbols = Array.from({ length: 248 }, () => [0, 0, 0, 0]);
symbols[K - 8] = [0x6b, 0x4b, 0, 0];
symbols[10 - 8] = [0x31, 0x21, 0, 0];

const hear = (typed = symbols) => {
  const said: string[] = [];
  let now = 0;
  const keyMap = keyMapOf(typed, [[SHIFT], [CAPS], [CTRL, 105], [64], [77], [], [SUPER], [108]]);
  const chords = createChords({
    keyMap: () => keyMap,
    send: (event, fields) => said.push(fields?.id ? `${event} ${fields.id}` : event),
    now: () => now,
  });
  const play = (...keys: number[]) => {
    said.length = 0;
    // A negative number lets the key go.
    for (const key of keys) chords.key(Math.abs(key), key > 0);
    return [...said];
  };
  return {
    chords,
    said,
    play,
    wait: (ms: number) => {
      now += ms;
    },
  };
};

test('the chord that is held to speak is told once, from its last key down to its first key up', () => {
  const { play, wait } = hear();
  expect(play(SUPER, CTRL, CTRL, SUPER)).toEqual(['ptt-down']);
  wait(1000);
  expect(play(K, -K)).toEqual([]);
  expect(play(-SUPER, -CTRL)).toEqual(['ptt-up']);
  expect(play(CAPS, -CAPS, CTRL, SUPER)).toEqual(['ptt-down']);
});

test('a longer chord on the same keys is none to speak', () => {
  const { play } = hear();
  expect(play(CTRL, SUPER, K, -K, -SUPER, -CTRL)).toEqual(['ptt-down', 'ptt-up']);
  expect(play(SHIFT, CTRL, SUPER, -SHIFT, -SUPER, -CTRL)).toEqual([]);
  expect(play(K, CTRL, SUPER, -K, -SUPER, -CTRL)).toEqual([]);
});

test('only watched chords are told, with exactly their modifiers', () => {
  const { chords, play } = hear();
  const chord = [CTRL, SHIFT, K, K, -K, -SHIFT, -CTRL];
  expect(play(...chord)).toEqual([]);
  chords.watch('a', 'CommandOrControl+Shift+K');
  chords.watch('b', 'Ctrl+!');
  expect(play(...chord)).toEqual(['hotkey-down a']);
  expect(play(CTRL, K, -K, -CTRL, K, -K)).toEqual([]);
  expect(play(CTRL, SHIFT, 10, -10, -SHIFT, -CTRL)).toEqual(['hotkey-down b']);
  chords.unwatch('a');
  expect(play(...chord)).toEqual([]);
});

test('where no key types the letter, the one that does on other keyboards counts', () => {
  const cyrillic = symbols.map((row) => [...row]);
  cyrillic[K - 8] = [0x6cc, 0x6ec, 0, 0];
  const { chords, play } = hear(cyrillic);
  chords.watch('a', 'Ctrl+Shift+K');
  expect(play(CTRL, SHIFT, K, -K, -SHIFT, -CTRL)).toEqual(['hotkey-down a']);
});

test('a chord that names no key is refused', () => {
  const { chords, said } = hear();
  chords.watch('a', 'Hyper+K');
  chords.watch('b', 'Alt+K');
  chords.watch();
  expect(said).toEqual(['hotkey-watch-unsupported a', 'hotkey-watch-ok b', 'hotkey-watch-unsupported']);
});
