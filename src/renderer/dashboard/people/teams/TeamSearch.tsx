import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import type { ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SearchRow } from '#renderer/ui/table/SearchRow.tsx';
import type { TableSort } from '#renderer/ui/table/tableQuery.ts';

const SORTS = [
  ['createdAt', 'desc', 'newestFirst'],
  ['createdAt', 'asc', 'oldestFirst'],
  ['name', 'asc', 'alphabeticalNameAZ'],
  ['name', 'desc', 'alphabeticalNameZA'],
] as const;

interface Props {
  group: 'teams' | 'company';
  label: string;
  sortLabel: string;
  query: TableSort & { q: string };
  onQuery(change: Partial<TableSort & { q: string }>): void;
  children?: ReactNode;
}

/** What stands over a list of teams. */
export const TeamSearch = ({ group, label, sortLabel, query, onQuery, children }: Props) => {
  const t = useTranslate();
  return (
    <SearchRow query={query} onQuery={onQuery} label={label}>
      <TextField
        select
        value={`${query.orderBy} ${query.orderDirection}`}
        onChange={({ target }) => {
          const [orderBy = '', orderDirection] = target.value.split(' ');
          onQuery({ orderBy, orderDirection: orderDirection === 'asc' ? 'asc' : 'desc' });
        }}
        slotProps={{ select: { 'aria-label': sortLabel } }}
        sx={{ width: 220 }}
      >
        {SORTS.map(([orderBy, direction, text]) => (
          <MenuItem key={text} value={`${orderBy} ${direction}`}>
            {t(`${group}.${text}`)}
          </MenuItem>
        ))}
      </TextField>
      {children}
    </SearchRow>
  );
};
