/** What the screen Activation lets pop up while somebody types elsewhere, before and after a restart. */
import { afterAll, beforeAll, test } from 'vitest';
import {
  check,
  choose,
  fineTune,
  flip,
  type Proof,
  popupAfter,
  restartActivation,
  type Switch,
  startActivation,
  stopActivation,
  switchBackOn,
} from './harness/activationScreen.ts';

beforeAll(startActivation);
afterAll(stopActivation);

const suggests = (text: string) => async () => /Suggest|Signature|Animal/.test(await popupAfter(text));
const recalls = (text: string) => async () => (await popupAfter(text)).includes('replaces');
const PHRASES = [
  'see you tomorrow morning',
  'where is my yellow bicycle',
  'nobody reads long letters',
  'bring some bread and butter',
  'our train leaves at seven',
  'they sing under the bridge',
];
/** One that was offered once is not offered again. */
const offersPhrase = async () => (await popupAfter(`${PHRASES.shift()}\n`.repeat(3))).includes('typed ×3');

/** In their order: each begins where the one before has ended. */
const CHOICES: [name: string, change: () => Promise<unknown>, proofs: Proof[]][] = [
  [
    'Quiet',
    () => choose('Quiet'),
    [
      [suggests('Yours, sig'), false],
      [suggests('Yours, sign'), true],
    ],
  ],
  [
    '2 letters',
    async () => {
      await fineTune();
      await choose('2 letters');
    },
    [[suggests('Yours, si'), true]],
  ],
  [
    '2 words',
    () => choose('2 words'),
    [
      [recalls('the quick'), true],
      [suggests('the lives'), false],
    ],
  ],
  ['also the text inside', () => flip('Also search the text'), [[suggests('the lives'), true]]],
];
const SWITCHES: Switch[] = [
  ['Suggested snippets', offersPhrase],
  ['Tandrivel Zazazo', recalls('the quick')],
  ['Tandrivel Suggest', suggests('Yours, si')],
];

test.each(CHOICES)('%s', async (_name, change, proofs) => {
  await change();
  await check(proofs);
});
test.each(SWITCHES)('%s is switched off', async (name, works) => {
  await check([[works, true]]);
  await flip(name);
  await check([[works, false]]);
});

test('after a restart everything is as it was left, and can be changed back', async () => {
  await restartActivation();
  await switchBackOn(SWITCHES.toReversed());
  await check([[suggests('the lives'), true]]);
});
