import type { Translate } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';

/** The categories that every server has; others are shown as the server names them. */
const KNOWN = new Map<string, TextIn<'resourceCenter.categories'>>([
  ['Apps', 'apps'],
  ['Autocorrect', 'autocorrect'],
  ['Coding/Scripting', 'codingScripting'],
  ['Customer Support', 'customerSupport'],
  ['General', 'general'],
  ['Internet', 'internet'],
  ['Management', 'management'],
  ['Marketing', 'marketing'],
  ['Medical', 'medical'],
  ['Non-English', 'nonEnglish'],
]);

/** Each category's sign, by the place of its tile. */
export const CATEGORY_ICONS = ['🧩', '✏️', '💻', '🎧', '💡', '🌐', '📊', '📢', '🩺', '🌍'];

export const categoryText = (t: Translate, name: string): string => {
  const key = KNOWN.get(name);
  return key ? t(`resourceCenter.categories.${key}`) : name;
};
