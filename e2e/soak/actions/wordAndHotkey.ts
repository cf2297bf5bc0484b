import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';

/** In a terminal the hotkey does nothing, so that no program is interrupted. */
export const wordAndHotkey: Kind = ({ display, dice, library, pressHotkey }) => {
  const before = dice.pick(['', 'dear ada, ', 'see ']);
  const { trigger, text, settledAt } = library.pick();
  const typed = before + trigger.slice(1);
  const wordsAMinute = dice.from(80, 200);
  return {
    what: `"${typed}" and the hotkey`,
    place: dice.pick(['editor', 'form', 'mail']),
    expected: before + text,
    readyAt: settledAt,
    async run() {
      await typeText(display, typed, wordsAMinute);
      await pressHotkey();
    },
  };
};
