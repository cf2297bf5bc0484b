import { CORRECTION_KEYS } from '../../harness/aiCommand.ts';
import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';

/** The whole field is marked and written anew by the model; not in a terminal, where nothing can be marked. */
export const aiCommand: Kind = ({ dice, press, display, model, serviceReadyAt }) => {
  const text = dice.pick(['teh parts come on monday', 'we will send teh letter', 'thanks for teh call, ada']);
  const [wrong, right] = ['teh', dice.pick(['the', 'this very'])];
  return {
    what: `"${text}" marked and corrected by the AI command`,
    place: dice.pick(['editor', 'form', 'mail']),
    expected: text.replace(wrong, right),
    readyAt: serviceReadyAt(),
    async run() {
      model.answer = (marked) => marked.replace(wrong, right);
      await typeText(display, text, 300);
      await press('ctrl+a', CORRECTION_KEYS);
    },
  };
};
