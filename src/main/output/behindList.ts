import { lastUnit } from '#shared/snippet/htmlTail.ts';

/** What an expansion presses between its texts. */
export type StepKey = 'tab' | 'enter' | 'backspace';

const endsWithList = (html: string): boolean => {
  let end = html.length;
  while (end > 0) {
    const { kind, start, tag } = lastUnit(html, end);
    if (tag === 'ul' || tag === 'ol') return true;
    if (kind !== 'lineBreak' && !(kind === 'closingTag' && (tag === 'body' || tag === 'html'))) return false;
    end = start;
  }
  return false;
};

/**
 * For an application that begins a line behind a pasted list: back to the last entry, as in all others. Where it takes the
 * plain text, as in its comments, the key finds a blank to take away.
 */
export const steppingBackIntoList = <Step extends object>(
  steps: readonly Step[],
): readonly (Step | { key: 'backspace' })[] => {
  const last = steps.at(-1);
  if (!last || !('text' in last && 'html' in last && typeof last.html === 'string')) return steps;
  if (!endsWithList(last.html.replace('<!--EndFragment-->', ''))) return steps;
  return [...steps.slice(0, -1), { ...last, text: `${last.text} ` }, { key: 'backspace' }];
};
