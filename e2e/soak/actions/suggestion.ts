import { waitUntil } from '#shared/waitUntil.ts';
import { typeText } from '../../harness/typist.ts';
import type { Kind } from '../action.ts';
import { PLACES } from '../activation.ts';
import { SUGGESTED } from '../ownSnippets.ts';

const SHOWS_WITHIN_MS = 5000;

/** The beginning of a word brings up its snippet: Tab takes it, Escape doesn't, and so does typing on. */
export const suggestion: Kind = ({ dice, press, display, suggested }) => {
  const [word, text] = dice.pick(Object.entries(SUGGESTED));
  const typed = `hello ${word.slice(0, dice.from(4, 6))}`;
  const [does, expected] = dice.pick([
    ['taken', `hello ${text}`],
    ['dismissed', `${typed} x`],
    ['ignored', `${typed} x`],
  ] as const);
  return {
    what: `"${typed}", and the suggestion ${does}`,
    place: dice.pick(PLACES),
    expected,
    async run() {
      await typeText(display, typed, 200);
      const isOffered = async () => (await suggested()).includes(word);
      if (!(await waitUntil(isOffered, 30, SHOWS_WITHIN_MS))) throw new Error('Nothing is suggested');
      if (does === 'taken') return press('Tab');
      if (does === 'dismissed') await press('Escape');
      await typeText(display, ' x', 200);
    },
  };
};
