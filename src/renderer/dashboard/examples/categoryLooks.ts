/** The categories that every server has; others are shown as the server names them. */
const KNOWN = new Map([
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

/** By the tile's place. */
export const CATEGORY_ICONS = ['🧩', '✏️', '💻', '🎧', '💡', '🌐', '📊', '📢', '🩺', '🌍'];

export const categoryText = (t: (key: string) => string, name: string): string => {
  const key = KNOWN.get(name);
  return key ? t(`resourceCenter.categories.${key}`) : name;
};
