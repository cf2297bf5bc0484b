import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';
import { LETTER, TITLES } from '../ownSnippets.ts';

/** A snippet with a field and a choice, by keyboard alone. */
export const fillInForm: Kind = ({ dice, caller, program, press, display }) => {
  const name = dice.pick(['Ada', 'Grace Hopper', 'Mary']);
  const title = dice.from(0, TITLES.length - 1);
  const { place, call } = caller(LETTER.key);
  return {
    what: `the letter to ${TITLES[title]} ${name}`,
    place,
    expected: LETTER.text(name, TITLES[title]!),
    async run() {
      await call();
      const form = await program.pageWithKeyboard('replacements');
      await form.getByLabel('[#name#]').waitFor();
      await typeText(display, name, 200);
      await press('Tab', 'Down');
      const list = form.getByRole('listbox');
      await list.waitFor();
      // The list opens at its first option.
      await press(...Array.from({ length: title }, () => 'Down'), 'Return');
      await list.waitFor({ state: 'hidden' });
      await press('Return');
    },
  };
};
