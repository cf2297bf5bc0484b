/** The user's runs as the service lists them, and how pages of them grow into one list. */
import type { Id } from '#shared/records.ts';

export interface UsageRow {
  id: Id;
  feature_type?: string;
  command_source?: string | null;
  command_name?: string | null;
  command_text?: string | null;
  transcription_model?: string | null;
  status?: string | null;
  error_occurred?: boolean;
  error_type?: string | null;
  ai_speech_credits_consumed?: number | null;
  ai_credits_consumed?: number | null;
  credits?: number | null;
  duration_seconds?: number | null;
  word_count?: number | null;
  created_at?: string;
  createdAt?: string;
}

/** How a page joins the list: in its place, at its end, or row by row where each belongs. */
export type ListMode = 'reset' | 'append' | 'merge';
export type SortOrder = 'ASC' | 'DESC';

export const timeOfUsage = ({ created_at, createdAt }: UsageRow): number =>
  Date.parse(created_at ?? createdAt ?? '');

export const compareUsageRows = (first: UsageRow, second: UsageRow, order: string = 'DESC'): number => {
  const byTime = (timeOfUsage(first) || 0) - (timeOfUsage(second) || 0);
  const ascending = byTime || (Number(first.id) || 0) - (Number(second.id) || 0);
  return order.toUpperCase() === 'ASC' ? ascending : -ascending;
};

const eachOnce = (rows: UsageRow[], known: Iterable<string> = []): UsageRow[] => {
  const ids = new Set(known);
  return rows.filter(({ id }) => {
    if (ids.has(String(id))) return false;
    ids.add(String(id));
    return true;
  });
};

export const mergeUsageRows = (
  held: UsageRow[],
  incoming: UsageRow[],
  { mode = 'append', sortOrder = 'DESC' }: { mode?: ListMode; sortOrder?: string } = {},
): UsageRow[] => {
  if (mode === 'reset') return eachOnce(incoming);
  const added = eachOnce(
    incoming,
    held.map(({ id }) => String(id)),
  );
  if (mode === 'append') return added.length ? [...held, ...added] : held;

  const changed = new Map(incoming.map((row) => [String(row.id), row]));
  const rows = held.map((row) => changed.get(String(row.id)) ?? row);
  for (const row of added.toSorted((a, b) => compareUsageRows(a, b, sortOrder))) {
    const place = rows.findIndex((other) => compareUsageRows(row, other, sortOrder) < 0);
    rows.splice(place < 0 ? rows.length : place, 0, row);
  }
  return rows;
};

/** Where the list goes on after this row; null when the service could not find the place. */
export const usageCursorFor = (row: UsageRow | undefined): string | null => {
  const id = Number(row?.id);
  if (!row || !Number.isSafeInteger(id) || id <= 0) return null;
  const time = timeOfUsage(row);
  return Number.isNaN(time) ? null : `${new Date(time).toISOString()}|${id}`;
};
