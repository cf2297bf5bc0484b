import { OWN_FORMAT } from '#shared/snippet/importFile.ts';
import type { SnippetFields } from '../snippets/snippetFields.ts';
import type { PlaceholderNames } from './content/parts.ts';
import { convertFile, triggerOf } from './convertFile.ts';
import { plainDialect, type SnippetFile } from './formats/foundRow.ts';
import { readSnippetFile } from './formats/readSnippetFile.ts';
import { findsInLibrary, type LibraryTriggers } from './libraryTriggers.ts';

/** What a preview read that can't be read from the file again. */
export interface Pair {
  trigger: string;
  value: string;
  name?: string | null | undefined;
}

export const fileOfPairs = (pairs: readonly Pair[]): SnippetFile => ({
  format: 'pairs',
  rows: pairs.map(({ trigger, value, name }) => ({
    trigger,
    value,
    name,
    html: false,
    dialect: plainDialect,
  })),
});

export interface PlannedSnippet {
  fields: SnippetFields;
  folder: string;
  /** The starter snippet that it takes the place of. */
  replaces: number | null;
}

export interface ImportPlan {
  snippets: PlannedSnippet[];
  skippedExisting: number;
  skippedDuplicate: number;
}

/** Nothing of the user's is overwritten: only untouched starter snippets make way. */
export const planImport = (
  source: string | readonly Pair[],
  selectedKeys: readonly string[] | undefined,
  library: LibraryTriggers,
  names?: PlaceholderNames,
): ImportPlan => {
  const file = typeof source === 'string' ? readSnippetFile(source) : fileOfPairs(source);
  const plan: ImportPlan = { snippets: [], skippedExisting: 0, skippedDuplicate: 0 };
  const selected = selectedKeys && new Set(selectedKeys);
  const seen = new Set<string>();
  const isThere = findsInLibrary(library);
  for (const { fields, folder } of file ? convertFile(file, names).rows : []) {
    const trigger = triggerOf(fields);
    const key = trigger.toLowerCase();
    const exists = isThere(fields);
    // What is there already can't be chosen, and is told of all the same.
    if (selected && !selected.has(key) && !exists) continue;
    const isRepeated = seen.has(key);
    // In an export each row is a snippet of its own, also when two share a trigger.
    if (isRepeated && file?.format !== OWN_FORMAT) {
      plan.skippedDuplicate += 1;
      continue;
    }
    seen.add(key);
    if (exists) {
      plan.skippedExisting += 1;
      continue;
    }
    plan.snippets.push({
      fields,
      folder,
      replaces: isRepeated ? null : (library.starters.get(trigger) ?? null),
    });
  }
  return plan;
};
