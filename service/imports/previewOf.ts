import { plainText } from '../plainText.ts';
import type { PlaceholderNames } from './content/parts.ts';
import { type ConvertedFile, convertFile, triggerOf } from './convertFile.ts';
import type { SnippetFile } from './formats/foundRow.ts';
import { findsInLibrary, type LibraryTriggers } from './libraryTriggers.ts';

const isMarkup = (type: string, value: string) => type === 'text' && /^\s*</.test(value);

const readableValue = (type: string, value: string) =>
  isMarkup(type, value) ? plainText(value.replace(/<br>|<\/(?:p|div|li|h[1-6])>(?=.)/g, '\n')) : value;

export const previewOf = (file: SnippetFile | null, library: LibraryTriggers, names?: PlaceholderNames) => {
  const { rows, refused }: ConvertedFile = file ? convertFile(file, names) : { rows: [], refused: [] };
  const triggers = [...new Set(rows.map(({ fields }) => triggerOf(fields)))];
  const isThere = findsInLibrary(library);
  const known = rows.map(({ fields }) => isThere(fields));
  const missing = new Set(rows.flatMap(({ fields }, at) => (known[at] ? [] : [triggerOf(fields)])));
  return {
    total: rows.length,
    format: file?.format ?? 'unknown',
    canImport: rows.length > 0,
    items: rows.map(({ fields: { prefix, key, name, type, value }, written }, at) => ({
      prefix,
      key,
      name,
      value: readableValue(type, value),
      exists: known[at]!,
      // The trigger as it stands in the file, where this program can't take it whole.
      ...(written === triggerOf({ prefix, key }) ? {} : { written }),
    })),
    collisionsExisting: triggers.filter((trigger) => !missing.has(trigger)),
    replacesSamples: triggers.filter(
      (trigger) => library.starters.has(trigger) && missing.has(trigger) && !library.own.has(trigger),
    ),
    unconvertible: refused.length,
    unconvertibleReasons: Object.fromEntries(
      [...Map.groupBy(refused, ({ reason }) => reason)].map(([reason, rows]) => [reason, rows.length]),
    ),
    unconvertibleRows: refused,
    aiRead: false,
  };
};
