/** The snippets that an account comes with, as far as they are still there to be tried. */

import type { Resource } from '#shared/records.ts';
import { isEmailChipSnippet } from '#shared/snippet/exampleTrigger.ts';

type Row = Pick<Resource, 'id' | 'key' | 'prefix' | 'value' | 'teamId' | 'companyId'>;

export interface StarterSnippets {
  hello: Row | null;
  mail: Row | null;
}

const preferPrefixed = (rows: Row[]): Row | null => rows.find(({ prefix }) => prefix) ?? rows[0] ?? null;

export const findStarters = (rows: readonly Row[], helloKey: unknown): StarterSnippets => {
  const hello =
    typeof helloKey === 'string' && helloKey
      ? preferPrefixed(
          rows.filter(({ key, value }) => key === helloKey && typeof value === 'string' && value.trim()),
        )
      : null;
  return {
    hello,
    mail: preferPrefixed(rows.filter((row) => row.key && row.id !== hello?.id && isEmailChipSnippet(row))),
  };
};

/** What the guide may turn to when its own snippet can't be typed: written since then, the newest first. */
export const laterSnippets = (rows: readonly Row[], guidedId: string, helloKey: unknown): Row[] =>
  rows
    .filter(
      (row) =>
        row.key &&
        !row.teamId &&
        !row.companyId &&
        /^\d{1,19}$/.test(String(row.id)) &&
        BigInt(row.id) > BigInt(guidedId) &&
        row.key !== helloKey &&
        !isEmailChipSnippet(row),
    )
    .sort((one, other) => (BigInt(one.id) > BigInt(other.id) ? -1 : 1));
