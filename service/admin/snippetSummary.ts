import { accountRow, triggersStateOf } from '../accounts/accountRecord.ts';
import type { Service } from '../service.ts';

/** Symbols tell nothing of what is typed; anything longer might. */
const prefixGroup = (prefix: string | null) => {
  if (!prefix) return 'none';
  return prefix.length <= 2 && !/[\p{L}\p{N}]/u.test(prefix) ? prefix : 'other';
};

const countBy = (groups: readonly string[]) =>
  Object.fromEntries([...Map.groupBy(groups, (group) => group)].map(([group, all]) => [group, all.length]));

/** What administrators may know of somebody's snippets: how many of which kind, never a trigger, name or text. */
export const snippetSummary = (service: Service, accountId: number) => {
  const { db } = service;
  const rows = db.all<{ type: string; prefix: string | null; created_at: string; updated_at: string }>(
    `SELECT type, prefix, created_at, updated_at FROM snippets
      WHERE user_id = ? AND team_id IS NULL AND destroy_time IS NULL`,
    accountId,
  );
  const counts = db.one<{
    resources_success: number;
    resources_error: number;
    first_real_expansion_at: string | null;
  }>('SELECT * FROM statistics WHERE account_id = ?', accountId);
  return {
    count: rows.length,
    byType: countBy(rows.map(({ type }) => type)),
    byPrefix: countBy(rows.map(({ prefix }) => prefixGroup(prefix))),
    lastCreatedAt:
      rows
        .map(({ created_at }) => created_at)
        .toSorted()
        .at(-1) ?? null,
    lastUpdatedAt:
      rows
        .map(({ updated_at }) => updated_at)
        .toSorted()
        .at(-1) ?? null,
    successCount: counts?.resources_success ?? 0,
    errorCount: counts?.resources_error ?? 0,
    demoCount: triggersStateOf(accountRow(service, accountId)).demoExpansions,
    firstRealExpansionAt: counts?.first_real_expansion_at ?? null,
  };
};
