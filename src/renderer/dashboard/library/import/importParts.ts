/** An own export of any size comes back in parts that the service takes; other files go as they are. */
import type { ImportCommitResult, ImportPreview } from '#renderer/snippets/snippetImport.ts';
import { isOwnExport, ownDelimiterOf } from '#shared/snippet/importFile.ts';

/** Of one row a part may hold more: then it is that row alone. */
const LETTERS_A_PART = 8_000_000;
/** Longer than any trigger with its quotes. */
const LONGEST_TRIGGER = 500;

/** A line break in quotes belongs to its row. */
function* rowsOf(text: string): Generator<string> {
  const row = /(?:[^"\n]+|"[^"]*")*\n?/y;
  while (row.lastIndex < text.length) {
    const start = row.lastIndex;
    const found = row.exec(text)?.[0];
    // A quote that is never closed.
    yield found || text.slice(start);
    if (!found) return;
  }
}

/** Rows with one trigger stay together, since a later part would find that the library has it already. */
export const partsOf = (content: string): string[] => {
  if (content.length <= LETTERS_A_PART || !isOwnExport(content)) return [content];
  const [head = '', ...rows] = rowsOf(content);
  const delimiter = ownDelimiterOf(content);
  const triggerOf = (row: string) =>
    row.slice(0, LONGEST_TRIGGER).split(delimiter, 2).join('').replaceAll('"', '').toLowerCase();
  const parts: { rows: string[]; letters: number }[] = [];
  const partOf = new Map<string, (typeof parts)[number]>();
  for (const row of rows) {
    const trigger = triggerOf(row);
    let part = partOf.get(trigger) ?? parts.at(-1);
    if (!part || (part.letters + row.length > LETTERS_A_PART && !partOf.has(trigger))) {
      part = { rows: [head], letters: head.length };
      parts.push(part);
    }
    part.rows.push(row);
    part.letters += row.length;
    partOf.set(trigger, part);
  }
  return parts.map(({ rows }) => rows.join(''));
};

const sumOf = (counts: readonly (number | undefined)[]) =>
  counts.reduce<number>((sum, count) => sum + (count ?? 0), 0);

export const joinPreviews = (previews: readonly ImportPreview[]): ImportPreview => {
  const [first] = previews;
  if (!first || previews.length === 1) return first!;
  const reasons: Record<string, number> = {};
  for (const { unconvertibleReasons } of previews) {
    for (const [reason, count] of Object.entries(unconvertibleReasons)) {
      reasons[reason] = (reasons[reason] ?? 0) + count;
    }
  }
  return {
    ...first,
    total: sumOf(previews.map(({ total }) => total)),
    canImport: previews.some(({ canImport }) => canImport),
    items: previews.flatMap(({ items }) => items),
    collisionsExisting: previews.flatMap(({ collisionsExisting }) => collisionsExisting),
    replacesSamples: previews.flatMap(({ replacesSamples }) => replacesSamples),
    unconvertible: sumOf(previews.map(({ unconvertible }) => unconvertible)),
    unconvertibleReasons: reasons,
    unconvertibleRows: previews.flatMap(({ unconvertibleRows }) => unconvertibleRows),
  };
};

const COUNTS = ['imported', 'skipped', 'skippedExisting', 'skippedDuplicate', 'failed'] as const;

export const joinResults = (results: readonly ImportCommitResult[]): ImportCommitResult => ({
  ...Object.fromEntries(COUNTS.map((count) => [count, sumOf(results.map((result) => result[count]))])),
  failedTriggers: results.flatMap(({ failedTriggers = [] }) => failedTriggers),
});
