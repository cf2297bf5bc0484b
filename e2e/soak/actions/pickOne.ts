import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';
import { SIGNATURES } from '../ownSnippets.ts';

/** Several snippets have the trigger: the picker asks which is meant. */
export const pickOne: Kind = ({ dice, caller, program, press, display }) => {
  const [name, text] = dice.pick(Object.entries(SIGNATURES.texts));
  const { place, call } = caller(SIGNATURES.key);
  return {
    what: `the signature "${name}" picked`,
    place,
    expected: text,
    async run() {
      await call();
      const picker = await program.pageWithKeyboard('picker');
      await picker
        .getByRole('option')
        .nth(Object.keys(SIGNATURES.texts).length - 1)
        .waitFor();
      await typeText(display, name, 200);
      await picker.getByRole('option', { selected: true, name }).waitFor();
      await press('Return');
    },
  };
};
