import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';

/** Up to four triggers in a row, with words in between. */
export const typedTriggers: Kind = ({ display, dice, library }) => {
  let [typed, expected, readyAt] = ['', '', 0];
  const add = (keys: string, text = keys) => {
    typed += keys;
    expected += text;
  };
  for (let left = dice.from(1, 4); left > 0; left -= 1) {
    if (dice.chance(0.5)) add(dice.pick(['dear ada, ', 'see ', 'a few words more ', 'x ']));
    const { trigger, text, settledAt } = library.pick();
    add(trigger, text);
    readyAt = Math.max(readyAt, settledAt);
    if (left > 1 || dice.chance(0.5)) add(' ');
  }
  const wordsAMinute = dice.from(80, 200);
  return {
    what: `${JSON.stringify(typed)} typed at ${wordsAMinute} words a minute`,
    place: dice.pick(['editor', 'terminal', 'form', 'mail']),
    expected,
    readyAt,
    async run() {
      await typeText(display, typed, wordsAMinute);
    },
  };
};
