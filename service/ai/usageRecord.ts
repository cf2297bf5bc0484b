import { type Condition, countRows, joinConditions } from '../http/listRows.ts';
import type { Query } from '../http/route.ts';
import type { Database } from '../openDatabase.ts';
import { invalid } from '../problem.ts';
import { timeText } from '../service.ts';

export interface UsageRow {
  id: number;
  company_id: number | null;
  feature_type: string;
  command_source: string | null;
  status: string;
  created_at: string;
}

export const usageRecord = <Row extends UsageRow>({ company_id, ...row }: Row) => ({
  ...row,
  error_occurred: row.status !== 'completed',
});

const timeOf = (value: string): string => {
  const ms = Date.parse(value);
  if (Number.isNaN(ms)) throw invalid(`"${value.slice(0, 40)}" is not a time.`);
  return timeText(ms);
};

/** What a list or a sum is to cover. The column is the code's own. */
export const between = ({ startDate, endDate }: Query, column = 'created_at'): Condition[] => [
  ...(startDate ? [[`${column} >= ?`, timeOf(startDate)] as const] : []),
  ...(endDate ? [[`${column} <= ?`, timeOf(endDate)] as const] : []),
];

export const asFiltered = (query: Query): Condition[] => [
  ...between(query),
  ...(query.feature ? [['feature_type = ?', query.feature] as const] : []),
  ...(query.status ? [['status = ?', query.status] as const] : []),
];

/** "TIME|ID" of the last row that the caller holds. Rows that come or go meanwhile move nothing. */
const beyond = (cursor: string, direction: 'ASC' | 'DESC'): Condition => {
  const [time = '', id = ''] = cursor.split('|');
  if (!/^\d{1,15}$/.test(id)) throw invalid('This place in the list does not exist.');
  return [`(created_at, id) ${direction === 'ASC' ? '>' : '<'} (?, ?)`, timeOf(time), Number(id)];
};

interface Wanted {
  where: readonly Condition[];
  offset: number;
  pageSize: number;
  direction?: 'ASC' | 'DESC';
  cursor?: string | undefined;
}

export const usagePage = (db: Database, { where, offset, pageSize, direction = 'DESC', cursor }: Wanted) => {
  const [sql, ...values] = joinConditions(cursor ? [...where, beyond(cursor, direction)] : where);
  const found = db.all<UsageRow>(
    `SELECT * FROM ai_usage WHERE ${sql} ORDER BY created_at ${direction}, id ${direction} LIMIT ? OFFSET ?`,
    ...values,
    // One more tells whether there are more.
    pageSize + 1,
    cursor ? 0 : offset,
  );
  return {
    data: found.slice(0, pageSize).map(usageRecord),
    hasMore: found.length > pageSize,
    total: countRows(db, { from: 'ai_usage', where }),
  };
};
