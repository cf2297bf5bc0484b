/** How snippets are called at the moment: by triggers as they are typed, or by a word and the hotkey. */
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Display } from '../harness/display.ts';
import type { Program } from '../harness/program.ts';
import { typeText } from '../harness/typist.ts';
import type { Dice } from './dice.ts';

export const PLACES = ['editor', 'terminal', 'form', 'mail'] as const;
export type Place = (typeof PLACES)[number];

const HOTKEY = 'ctrl+F8';
/** The same hotkey counts once a second. */
const AGAIN_AFTER_MS = 1100;

export type Activation = 'inline' | 'hotkey';

export const createActivation = (display: Display, program: Program, dice: Dice) => {
  let activation: Activation = 'inline';
  let pressedAt = 0;

  const pressHotkey = async () => {
    await pause(Math.max(0, pressedAt + AGAIN_AFTER_MS - Date.now()));
    await display.tool('xdotool', 'key', HOTKEY);
    // Not before: on a busy machine the tool takes a while to start.
    pressedAt = Date.now();
  };

  return {
    activation: () => activation,
    pressHotkey,
    /** In the settings, with the window closed: what has been saved counts from the answer on. */
    async changeActivation(): Promise<string> {
      activation = activation === 'inline' ? 'hotkey' : 'inline';
      const dashboard = await program.page('dashboard');
      await dashboard.evaluate(() => {
        location.hash = '#/triggers';
      });
      const choice = dashboard.getByRole('radio', { name: activation === 'inline' ? /^Inline/ : /^Hotkey/ });
      await choice.evaluate((element: HTMLElement) => element.click());
      const wanted = activation === 'inline';
      const counts = async () => {
        const { enabled } = await dashboard.evaluate(() =>
          window.tandrivel!.api.invoke('readMatcherDiagnostics'),
        );
        return enabled === wanted;
      };
      if (!(await waitUntil(counts, 50, 5000))) throw new Error(`The mode does not become ${activation}`);
      return `the activation mode became ${activation}`;
    },
    /** How to call a snippet now, and where that works. */
    caller(key: string): { place: Place; call(): Promise<void> } {
      const place = dice.pick(PLACES);
      if (activation === 'inline')
        return { place, call: () => typeText(display, `;${key}`, 200).then(() => {}) };
      return {
        place: place === 'terminal' ? 'form' : place,
        async call() {
          await typeText(display, key, 200);
          await pressHotkey();
        },
      };
    },
  };
};
