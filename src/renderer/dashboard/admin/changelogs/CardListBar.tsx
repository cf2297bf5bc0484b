import Box from '@mui/material/Box';
import { InlineChoice, type Order } from '#renderer/dashboard/library/examples/InlineChoice.tsx';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { CardPager } from '#renderer/ui/table/CardPager.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import type { TableQuery } from '#renderer/ui/table/tableQuery.ts';

const SEARCH_DELAY_MS = 1000;

interface Props {
  /** The group of texts that the bar speaks. */
  group: 'changelogs' | 'emails' | 'resourceExamples';
  searchLabel: string;
  table: {
    rows: readonly unknown[];
    total: number;
    query: TableQuery;
    onQuery(change: Partial<TableQuery>): void;
  };
}

/** Over a list that has no columns to sort by: search, order and pages. */
export const CardListBar = ({ group, searchLabel, table }: Props) => {
  const t = useTranslate();
  const { rows, total, query, onQuery } = table;
  const texts = `adminDashboard.${group}` as const;
  return (
    <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, mb: 2 }}>
      <SearchField
        value={query.q}
        onSearch={(q) => onQuery({ q })}
        label={searchLabel}
        delayMs={SEARCH_DELAY_MS}
        sx={{ flex: '1 1 240px' }}
      />
      <InlineChoice<Order>
        value={query.orderDirection}
        onChange={(orderDirection) => onQuery({ orderDirection })}
        label={t('manageResources.sortResources')}
        options={[
          ['desc', `${texts}.newest`],
          ['asc', `${texts}.oldest`],
        ]}
      />
      {rows.length > 0 && (
        <CardPager
          label={t(`${texts}.page`, { number: query.page + 1 })}
          page={query.page}
          pages={Math.ceil(total / query.pageSize)}
          onPage={(page) => onQuery({ page })}
        />
      )}
    </Box>
  );
};
