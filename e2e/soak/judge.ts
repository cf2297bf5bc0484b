export type Verdict = 'exact' | 'wrong' | 'missing';

/** What was typed, in order: words that stay as they are, and triggers that become their texts. */
export interface Piece {
  typed: string;
  text: string;
}

const isTrigger = ({ typed, text }: Piece) => typed !== text;

export const expectedText = (pieces: readonly Piece[]): string => pieces.map(({ text }) => text).join('');

/** One verdict for each trigger. A fault that can't be pinned to one of them is counted for the last. */
export const judge = (pieces: readonly Piece[], found: string): Verdict[] => {
  const triggers = pieces.filter(isTrigger);
  if (found === expectedText(pieces)) return triggers.map((): Verdict => 'exact');
  let from = 0;
  const verdicts = triggers.map(({ typed, text }): Verdict => {
    const at = found.indexOf(text, from);
    if (at >= 0) {
      from = at + text.length;
      return 'exact';
    }
    return found.includes(typed, from) ? 'missing' : 'wrong';
  });
  if (!verdicts.some((verdict) => verdict !== 'exact')) verdicts[verdicts.length - 1] = 'wrong';
  return verdicts;
};
