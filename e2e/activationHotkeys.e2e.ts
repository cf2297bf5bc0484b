/** The switches of the hotkeys on the screen Activation, with real keys elsewhere, before and after a restart. */
import { afterAll, beforeAll, test } from 'vitest';
import {
  check,
  choose,
  flip,
  listens,
  opensWindow,
  restartActivation,
  SIGNATURE,
  type Switch,
  startActivation,
  stopActivation,
  switchBackOn,
  typed,
} from './harness/activationScreen.ts';

beforeAll(async () => {
  await startActivation();
  await choose(/^Hotkey/);
});
afterAll(stopActivation);

const SWITCHES: Switch[] = [
  ['Toggle Execute Snippet', async () => (await typed('sig', 'ctrl+F8')) === SIGNATURE],
  ['Toggle Preview Snippet', () => opensWindow('ctrl+F11', 'Preview')],
  ['Toggle AI Enhance', () => opensWindow('ctrl+F6', 'AI Command')],
  ['Toggle DU Ruvavo', listens],
];

test.each(SWITCHES)('%s is switched off', async (name, works) => {
  await check([[works, true]]);
  await flip(name);
  await check([[works, false]]);
});

test('after a restart each is still off, and can be switched on again', async () => {
  await restartActivation();
  await switchBackOn(SWITCHES);
});
