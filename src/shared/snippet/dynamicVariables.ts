/** The names of a snippet's fill-in fields, found however the editor has wrapped them, and their filling. */
import { nfc } from '#shared/text.ts';
import { FILL_IN_FIELD } from './fillInFields.ts';
import { replaceTags } from './replaceMarkup.ts';
import { writtenText } from './writtenBlanks.ts';

/** Two names that look alike are one field. */
export const variableNameKey = (name: string | null | undefined): string => nfc(name ?? '');

const ENTITIES = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['#39', "'"],
  ['nbsp', ' '],
  ['#91', '['],
  ['#x5b', '['],
  ['lbrack', '['],
  ['#93', ']'],
  ['#x5d', ']'],
  ['rbrack', ']'],
  ['#35', '#'],
  ['#x23', '#'],
  ['num', '#'],
]);

/** Only what may hide a field; once, so that an escaped entity stays one. */
const decodeFieldEntities = (text: string): string =>
  text.replace(
    /&(#?[a-z0-9]+);/gi,
    (entity, name: string) => ENTITIES.get(name.toLowerCase().replace(/^#0+(?=\d)/, '#')) ?? entity,
  );

const textOfHtml = (html: string): string => {
  try {
    // A parsed document loads nothing and runs nothing.
    return new DOMParser().parseFromString(html, 'text/html').body.textContent ?? '';
  } catch {
    // The main process has no parser.
    return replaceTags(html, /<[^>]*>/g, '');
  }
};

export const normalizeSnippetValueForPlaceholders = (value: string | null | undefined): string =>
  value
    ? decodeFieldEntities(textOfHtml(decodeFieldEntities(value))).replace(
        /\u200b|\u200c|\u200d|\ufeff|\u2060/g,
        '',
      )
    : '';

const namesIn = (text: string): string[] => {
  const names = new Map<string, string>();
  for (const [, name = ''] of text.matchAll(FILL_IN_FIELD)) {
    const key = variableNameKey(name);
    if (!names.has(key)) names.set(key, name);
  }
  return [...names.values()];
};

/** The fields' names in the order of their first appearance, each written as there. */
export const extractDynamicVariableNames = (value: string | null | undefined): string[] => {
  if (!value) return [];
  const readings = [
    () => value,
    () => decodeFieldEntities(value),
    () => normalizeSnippetValueForPlaceholders(value),
  ];
  for (const read of readings) {
    const names = namesIn(read());
    if (names.length) return names;
  }
  return [];
};

export const findDynamicVariableMatches = (value: string | null | undefined): string[] =>
  extractDynamicVariableNames(value).map((name) => `[#${name}#]`);

/** Fields without a text stay as they are. `values` has the texts by `variableNameKey`. */
export const substituteDynamicVariables = (
  value: string | null | undefined,
  values: Readonly<Record<string, string>>,
  { html = false } = {},
): string =>
  (value ?? '').replace(FILL_IN_FIELD, (field, name: string) => {
    const key = variableNameKey(name);
    const text = Object.hasOwn(values, key) ? values[key] : '';
    if (!text) return field;
    return html ? writtenText(text) : text;
  });
