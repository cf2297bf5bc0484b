import type { AdminAccount, AIUsageQuery } from '#renderer/dashboard/data/adminRecords.ts';
import type { TableQuery } from '#renderer/ui/table/tableQuery.ts';

export interface AIUsageFilters {
  user: AdminAccount | null;
  feature: string;
  dateField: 'created_at' | 'updated_at';
  range: '1h' | '24h' | '7d' | '30d' | 'custom' | 'all';
  /** Days as "2026-03-12", which count only with the range "custom". */
  startDay: string;
  endDay: string;
  unconfirmedOnly: boolean;
}

export const FIRST_FILTERS: AIUsageFilters = {
  user: null,
  feature: '',
  dateField: 'created_at',
  range: '24h',
  startDay: '',
  endDay: '',
  unconfirmedOnly: false,
};

const HOUR = 3_600_000;
const RANGES: Partial<Record<AIUsageFilters['range'], number>> = {
  '1h': HOUR,
  '24h': 24 * HOUR,
  '7d': 7 * 24 * HOUR,
  '30d': 30 * 24 * HOUR,
};

/** The begin of a day here, or its last millisecond. */
const momentOf = (day: string, time: string) => new Date(`${day}T${time}`).toISOString();

const boundsOf = ({ range, startDay, endDay }: AIUsageFilters, now: number) => {
  const length = RANGES[range];
  if (length) return { startDate: new Date(now - length).toISOString() };
  if (range === 'all') return {};
  return {
    ...(startDay && { startDate: momentOf(startDay, '00:00:00.000') }),
    ...(endDay && { endDate: momentOf(endDay, '23:59:59.999') }),
  };
};

export const aiUsageQuery = (query: TableQuery & AIUsageFilters, now: number): AIUsageQuery => ({
  page: query.page + 1,
  pageSize: query.pageSize,
  ...(query.user && { targetUserId: query.user.id }),
  ...(query.feature && { feature: query.feature }),
  ...(query.unconfirmedOnly && { unconfirmedOnly: 1 }),
  ...boundsOf(query, now),
  dateFilterType: query.dateField,
  sortField: query.orderBy,
  sortOrder: query.orderDirection,
});
