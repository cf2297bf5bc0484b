import type { Resource } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { codePoints } from '#shared/text.ts';

/** The symbols that the program itself proposes to start a trigger with. */
export const STARTER_PREFIXES: readonly string[] = [';', ',', '=', '/'];

export const isStarterPrefix = (text: string): boolean => STARTER_PREFIXES.includes(text);

export const ownRows = (rows: Resource[]): Resource[] => rows.filter(({ id }) => id !== DEMO_ID);

/** Older snippets keep the symbol inside their key. */
export const prefixInKey = ({ key }: Resource): string | null => {
  const [first = ''] = codePoints(key ?? '');
  return isStarterPrefix(first) ? first : null;
};

/** The starter prefixes that the user's triggers carry, each once; null without snippets. */
export const rowStarterPrefixes = (readRows: () => Resource[]): string[] | null => {
  try {
    const rows = ownRows(readRows());
    if (rows.length === 0) return null;
    const found = rows.map((row) =>
      row.prefix && isStarterPrefix(row.prefix) ? row.prefix : prefixInKey(row),
    );
    return [...new Set(found.filter((prefix) => prefix !== null))];
  } catch {
    return null;
  }
};
