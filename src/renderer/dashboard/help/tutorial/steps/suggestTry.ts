/** The practice with suggestions: which snippets the letters so far find, and what each key does. */
import { codePoints } from '#shared/text.ts';
import type { Translate } from '#shared/translate.ts';
import type { DemoSpec } from '#shared/tutorial/demoCatalogue.ts';

export interface LessonRow {
  id: string;
  literal: string;
  name: string;
  preview: string;
}

const SHORTEST = 2;
const THANKS_LETTERS = 3;

export const lessonDemoRows = (prefix: string | null, spec: DemoSpec | null, t: Translate): LessonRow[] => {
  const thanks = t('tutorialModal.recall.demoSnippetName');
  const letters = codePoints(thanks.toLowerCase()).slice(0, THANKS_LETTERS).join('');
  return [
    {
      id: 's1',
      literal: (prefix ?? '') + (spec?.key || 'sig'),
      name: spec?.name || t('tutorialModal.recall.demoSignatureName'),
      preview: spec?.value || 'Best regards,\nAda Lovelace',
    },
    {
      id: 's2',
      literal: (prefix ?? '') + (letters || 'thx'),
      name: thanks,
      preview: t('tutorialModal.recall.demoValue'),
    },
  ];
};

/** Enough of the first row's trigger to find it. */
export const hintLiteral = (prefix: string | null, spec: DemoSpec | null): string =>
  (prefix ?? '') +
  (codePoints(spec?.key ?? '')
    .slice(0, 2)
    .join('') || 'si');

/** What is being written: everything behind the last blank. */
const lastToken = (text: string): string => /\S*$/.exec(text)?.[0] ?? '';

export const rowsFor = (text: string, rows: readonly LessonRow[]): LessonRow[] => {
  const token = lastToken(text).toLowerCase();
  if (token.length < SHORTEST) return [];
  return rows.filter(({ literal, name }) =>
    [literal, name].some((start) => start.toLowerCase().startsWith(token)),
  );
};

export const insertRow = (text: string, { preview }: LessonRow): string =>
  text.slice(0, text.length - lastToken(text).length) + preview.replace(/\s*\n\s*/g, ' ');
