/** Windows tells keyboard layouts by numbers, the other systems by language or script. */
const LAYOUT_DISPLAY_NAMES = new Map([
  ['00000401', 'Arabic'],
  ['00000405', 'Czech'],
  ['00000406', 'Danish'],
  ['00000407', 'German (QWERTZ)'],
  ['00000408', 'Greek'],
  ['00000409', 'US QWERTY'],
  ['0000040a', 'Spanish'],
  ['0000040b', 'Finnish'],
  ['0000040c', 'French (AZERTY)'],
  ['0000040d', 'Hebrew'],
  ['0000040e', 'Hungarian'],
  ['00000410', 'Italian'],
  ['00000413', 'Dutch'],
  ['00000414', 'Norwegian'],
  ['00000415', 'Polish'],
  ['00000416', 'Portuguese (Brazil)'],
  ['00000418', 'Romanian'],
  ['00000419', 'Russian'],
  ['0000041d', 'Swedish'],
  ['0000041f', 'Turkish'],
  ['00000809', 'UK English'],
  ['0000080a', 'Spanish (Mexico)'],
  ['0000080c', 'Belgian French (AZERTY)'],
  ['00000816', 'Portuguese'],
  ['00010418', 'Romanian (Standard)'],
  ['00020409', 'US-International'],
  ['cjk', 'CJK'],
  ['cyrillic', 'Cyrillic'],
  ['de', 'German'],
  ['es', 'Spanish'],
  ['fr', 'French'],
  ['it', 'Italian'],
  ['ja', 'Japanese'],
  ['ko', 'Korean'],
  ['latin', 'Latin'],
  ['ro', 'Romanian'],
  ['ru', 'Russian'],
  ['vi', 'Vietnamese'],
  ['zh', 'Chinese'],
  ['zh-hans', 'Chinese (Simpl.)'],
]);

export const layoutDisplayName = (layout: string | null | undefined): string => {
  if (!layout) return '-';
  const name = LAYOUT_DISPLAY_NAMES.get(layout.toLowerCase().split(' ')[0]!);
  return name ? `${name} (${layout})` : layout;
};
