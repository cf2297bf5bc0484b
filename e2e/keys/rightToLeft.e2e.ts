/** The hotkey behind a word that runs to the left, in a line that runs either way: there arrow keys lead elsewhere. */
import { afterAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { HOTKEY, startHotkeyDesk, THROTTLE_MS, textIn } from '../harness/hotkeyDesk.ts';
import { openRealKeys } from '../harness/realKeys.ts';

/** With the keys that type it, and what the keys of " as" type there. */
const WORDS = [
  { layout: 'il', word: 'שדג', keys: 'asd', snippet: 'one', typedOn: ' שד' },
  { layout: 'ara', word: 'سلام', keys: 'sghl', snippet: 'two', typedOn: ' شس' },
];

const desk = await startHotkeyDesk({
  async prepare(client) {
    for (const { word: key, snippet: value } of WORDS)
      await client.post('/secured/resources', { key, prefix: null, name: key, value, type: 'text' });
  },
});
const { display, targets } = desk;
afterAll(desk.stop);

const press = openRealKeys(display);
const type = async (text: string) => {
  for (const letter of text) {
    press(letter === ' ' ? 'space' : letter);
    await pause(40);
  }
};

test.each(WORDS)(
  '$word gives way to its snippet, and what is typed on stands behind it',
  async (it) => {
    const rounds = [
      { name: 'editor', before: '', ms: 0 },
      { name: 'editor', before: 'x ', ms: 40 },
      { name: 'textarea', before: 'x ', ms: 0 },
      { name: 'textarea', before: '', ms: 100 },
      { name: 'editor', before: 'x ', ms: null },
      { name: 'textarea', before: 'x ', ms: null },
    ] as const;
    try {
      for (const { name, before, ms } of rounds) {
        const target = targets[name];
        await target.focus();
        await type(before);
        await display.tool('setxkbmap', it.layout);
        await pause(400);
        await type(it.keys);
        // Who has moved the caret since may be behind another word than the one typed last.
        if (ms === null) await display.tool('xdotool', 'key', 'End');
        await pause(THROTTLE_MS);
        press(HOTKEY);
        if (ms !== null) {
          await pause(ms);
          await type(' as');
        }
        await pause(1500);
        // Asking the editor takes a Latin letter.
        await display.tool('setxkbmap', 'us');
        const expected = before + it.snippet + (ms === null ? '' : it.typedOn);
        expect([name, ms, await textIn(target, expected)]).toEqual([name, ms, expected]);
      }
    } finally {
      await display.tool('setxkbmap', 'us');
    }
  },
  60_000,
);
