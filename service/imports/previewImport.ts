import { plainText } from '../plainText.ts';
import type { Service } from '../service.ts';
import type { SnippetFields } from '../snippets/snippetFields.ts';
import { convertRow } from './convertRow.ts';
import { libraryTriggers } from './libraryTriggers.ts';
import { readSnippetFile } from './readSnippetFile.ts';

export const triggerOf = ({ prefix, key }: Pick<SnippetFields, 'prefix' | 'key'>) => (prefix ?? '') + key;

export const previewImport = (service: Service, accountId: number, content: string) => {
  const file = readSnippetFile(content);
  const converted = file?.rows.map(convertRow) ?? [];
  const items = converted.flatMap((row) => ('fields' in row ? [row.fields] : []));
  const refused = converted.flatMap((row) => ('reason' in row ? [row] : []));
  const { own, starters } = libraryTriggers(service, accountId);
  const triggers = [...new Set(items.map(triggerOf))];
  return {
    total: items.length,
    format: file?.format ?? 'unknown',
    canImport: items.length > 0,
    items: items.map(({ prefix, key, name, type, value }) => ({
      prefix,
      key,
      name,
      value: type === 'text' ? plainText(value) : value,
    })),
    collisionsExisting: triggers.filter((trigger) => own.has(trigger)),
    replacesSamples: triggers.filter((trigger) => starters.has(trigger) && !own.has(trigger)),
    unconvertible: refused.length,
    unconvertibleReasons: Object.fromEntries(
      [...Map.groupBy(refused, ({ reason }) => reason)].map(([reason, rows]) => [reason, rows.length]),
    ),
    unconvertibleRows: refused,
    aiRead: false,
  };
};
