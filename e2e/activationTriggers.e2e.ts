/** When a typed trigger is replaced, as the screen Activation has it, before and after a restart. */
import { afterAll, beforeAll, test } from 'vitest';
import {
  check,
  choose,
  flip,
  opensWindow,
  type Proof,
  pickHotkey,
  restartActivation,
  SIGNATURE,
  startActivation,
  stopActivation,
  typed,
} from './harness/activationScreen.ts';

beforeAll(startActivation);
afterAll(stopActivation);

const AFTER_SPACE: Proof[] = [
  [() => typed(';sig'), ';sig'],
  [() => typed(';sig '), SIGNATURE],
];
const WITH_COMMA: Proof = [() => typed(';sig,'), `${SIGNATURE},`];
const BY_HOTKEY: Proof = [() => typed('sig', 'ctrl+F9'), SIGNATURE];
const BY_PREVIEW: Proof = [() => opensWindow('ctrl+F12', 'Preview'), true];
const NOT_TYPED: Proof = [() => typed(';sig '), ';sig '];

/** In their order: each begins where the one before has ended. */
const CHOICES: [name: string, change: () => Promise<unknown>, proofs: Proof[]][] = [
  ['after space', () => choose('After space'), [...AFTER_SPACE, [() => typed(';sig,'), ';sig,']]],
  ['after a comma', () => flip('Expand also after'), [WITH_COMMA]],
  ['hotkey', () => choose(/^Hotkey/), [NOT_TYPED, [() => typed('sig', 'ctrl+F8'), SIGNATURE]]],
  [
    'another snippet hotkey',
    () => pickHotkey('Execute Snippet', 'Hotkey Ctrl plus F9'),
    [BY_HOTKEY, [() => typed('sig', 'ctrl+F8'), 'sig']],
  ],
  [
    'another preview hotkey',
    () => pickHotkey('Preview Snippet', 'Hotkey Ctrl plus F12'),
    [BY_PREVIEW, [() => opensWindow('ctrl+F11', 'Preview'), false]],
  ],
];

test.each(CHOICES)('%s', async (_name, change, proofs) => {
  await change();
  await check(proofs);
});

test('after a restart everything is as it was left, and can be changed back', async () => {
  await restartActivation();
  await check([NOT_TYPED, BY_HOTKEY, BY_PREVIEW]);
  await choose(/^Inline/);
  await check([...AFTER_SPACE, WITH_COMMA]);
});
