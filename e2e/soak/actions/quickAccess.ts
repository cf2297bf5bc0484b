import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';
import { PLACES } from '../activation.ts';

/** Any snippet by a part of its name; now and then the user looks and closes the window again. */
export const quickAccess: Kind = ({ dice, library, program, press, display }) => {
  const before = dice.pick(['', 'hello ', 'x ']);
  const { trigger, text, settledAt } = library.pick();
  const name = `Snippet ${trigger.slice(1)}`;
  const chooses = dice.chance(0.8);
  return {
    what: `"${before}", then "${name}" ${chooses ? 'chosen' : 'looked at'} in quick access`,
    place: dice.pick(PLACES),
    expected: chooses ? before + text : before,
    readyAt: settledAt,
    async run() {
      if (before) await typeText(display, before, 200);
      await press('alt+c');
      const window = await program.pageWithKeyboard('quick-access');
      await typeText(display, name, 200);
      const row = window.getByRole('option').filter({ has: window.getByText(name, { exact: true }) });
      await row.waitFor();
      // Longer names may stand above it.
      while ((await row.getAttribute('aria-selected')) !== 'true') await press('Down');
      await press(chooses ? 'Return' : 'Escape');
    },
  };
};
