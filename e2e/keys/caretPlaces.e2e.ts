/** The snippet hotkey after the caret was moved: the next letter lands where it was, or behind the snippet. */
import { afterAll, expect, test } from 'vitest';
import { pause } from '#shared/pause.ts';
import { HOTKEY, startHotkeyDesk, TEXTS, THROTTLE_MS } from '../harness/hotkeyDesk.ts';

const desk = await startHotkeyDesk();
const { display, targets } = desk;
afterAll(desk.stop);

const press = (keys: string) => display.tool('xdotool', 'key', '--delay', '30', ...keys.split(' '));

test.each([
  ['a word', 'x space s i g End', `x ${TEXTS.sig}Z`],
  ['a word at the start', 's i g End', `${TEXTS.sig}Z`],
  ['a word with a prefix', 'x space semicolon s 5 End', 'x Section 5Z'],
  ['two blanks after a word', 's i g space space End', `${TEXTS.sig}  Z`],
  ['an unknown word and a blank', 'x space y o space End', 'x yo Z'],
  ['an indentation', 'a Return space space End', 'a\n  Z'],
  ['the start, before an empty line', 'Return a b ctrl+Home', 'Z\nab'],
  ['the start, before two empty lines', 'Return Return a ctrl+Home', 'Z\n\na'],
  ['the start, before text', 'a b Return a ctrl+Home', 'Zab\na'],
  ['the start, before a blank', 'space a ctrl+Home', 'Z a'],
  ['behind an empty line', 'Return a b Home', '\nZab'],
  ['behind the first letter', 'a b ctrl+Home Right', 'aZb'],
  ['behind the first blank', 'space b ctrl+Home Right', ' Zb'],
  ['an empty line at the end', 'a b Return', 'ab\nZ'],
  ['an empty line between others', 'a Return Return b Up', 'a\nZ\nb'],
  ['the start of a line', 'a Return b Home', 'a\nZb'],
])('%s', async (_, keys, expected) => {
  for (const name of ['editor', 'textarea'] as const) {
    const target = targets[name];
    await target.focus();
    await press(keys);
    await pause(THROTTLE_MS);
    await press(HOTKEY);
    await pause(1800);
    await press('shift+z');
    await pause(200);
    expect([name, await target.text()]).toEqual([name, expected]);
  }
});
