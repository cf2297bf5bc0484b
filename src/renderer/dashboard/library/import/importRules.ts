/** Which rows of a file can come into the library, and which of them will. */
import type { ImportItem, ImportPreview } from '#renderer/snippets/snippetImport.ts';
import { OWN_FORMAT } from '#shared/snippet/importFile.ts';
import type { TextIn } from '#shared/translationTable.ts';

export interface ImportableKey {
  key: string;
  literal: string;
  replacesSample: boolean;
}

export type ImportRowStatus = 'duplicate' | 'existing' | 'ok' | 'unpicked';

export const literalOf = ({ prefix, key }: Pick<ImportItem, 'prefix' | 'key'>): string =>
  (prefix ?? '') + (key ?? '');
export const dedupeKeyOf = (item: Pick<ImportItem, 'prefix' | 'key'>): string =>
  literalOf(item).toLowerCase();

/** What can be imported, by the first row of each trigger. */
export const buildImportableKeys = ({
  items,
  collisionsExisting,
  replacesSamples,
}: ImportPreview): ImportableKey[] => {
  const existing = new Set(collisionsExisting);
  const samples = new Set(replacesSamples);
  const seen = new Set<string>();
  return items.flatMap((item) => {
    const [key, literal] = [dedupeKeyOf(item), literalOf(item)];
    if (!key || seen.has(key)) return [];
    seen.add(key);
    return existing.has(literal) ? [] : [{ key, literal, replacesSample: samples.has(literal) }];
  });
};

export const buildDefaultSelection = (importable: readonly ImportableKey[]): Set<string> =>
  new Set(importable.map(({ key }) => key));

export const rowStatus = (isDuplicate: boolean, isExisting: boolean, isPicked: boolean): ImportRowStatus => {
  if (isDuplicate) return 'duplicate';
  if (isExisting) return 'existing';
  return isPicked ? 'ok' : 'unpicked';
};

/** In the program's own export each row is a snippet of its own, also when two share a trigger. */
const keepsRepeated = ({ format }: ImportPreview): boolean => format === OWN_FORMAT;

export interface ImportRow {
  item: ImportItem;
  key: string;
  status: ImportRowStatus;
}

export const rowsOf = (preview: ImportPreview, selection: ReadonlySet<string>): ImportRow[] => {
  const existing = new Set(preview.collisionsExisting);
  const seen = new Set<string>();
  return preview.items.map((item) => {
    const key = dedupeKeyOf(item);
    const isDuplicate = seen.has(key) && !keepsRepeated(preview);
    seen.add(key);
    const status = rowStatus(isDuplicate, item.exists ?? existing.has(literalOf(item)), selection.has(key));
    return { item, key, status };
  });
};

const KNOWN_CODES: readonly TextIn<'importSnippets.reason'>[] = [
  'triggerHasWhitespace',
  'triggerTooLong',
  'triggerNotTypeable',
  'triggerMissing',
  'valueEmpty',
  'valuePlaceholderOnly',
  'valueNotText',
  'valueTooLong',
  'choicesInvalid',
  'triggerIsPattern',
  'triggerNeedsSigns',
  'valueNoCounterpart',
];

export interface ImportReasonGroup {
  code: TextIn<'importSnippets.reason'>;
  count: number;
  labels: string[];
}

export const reasonGroupsOf = ({
  unconvertibleReasons: counts,
  unconvertibleRows: rows,
}: Pick<ImportPreview, 'unconvertibleReasons' | 'unconvertibleRows'>): ImportReasonGroup[] => {
  const labelsOf = (fits: (reason: string) => boolean) =>
    rows.flatMap(({ label, reason }) => (label && fits(reason) ? [label] : []));
  const groups = KNOWN_CODES.flatMap((code) =>
    counts[code] ? [{ code, count: counts[code], labels: labelsOf((reason) => reason === code) }] : [],
  );
  const others = Object.entries(counts)
    .filter(([code]) => !KNOWN_CODES.some((known) => known === code))
    .reduce((sum, [, count]) => sum + (Number.isFinite(count) ? Number(count) : 0), 0);
  if (others <= 0) return groups;
  return [
    ...groups,
    {
      code: 'other',
      count: others,
      labels: labelsOf((reason) => !(KNOWN_CODES as readonly string[]).includes(reason)),
    },
  ];
};

/** The most frequent reason; of equal ones the first in the answer. */
export const topReasonOf = (counts: Record<string, number>): string | undefined =>
  Object.entries(counts).reduce<[string, number] | undefined>(
    (top, entry) => (!top || entry[1] > top[1] ? entry : top),
    undefined,
  )?.[0];

export const extensionOf = (fileName: string): string | undefined =>
  /\.([a-z\d]{1,8})$/i.exec(fileName)?.[1]?.toLowerCase();
