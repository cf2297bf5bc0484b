import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { apiClient, type Reply, type Wrapped } from '#renderer/foundation/apiClient.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { failureText } from '../figures/useReport.ts';
import { CouldNotLoad } from './CouldNotLoad.tsx';
import { PLATFORMS } from './downloadDays.ts';
import { PlatformSwatch } from './PlatformSwatch.tsx';

interface DownloadClickRecord {
  id: number;
  created_at: string;
  platform: string;
  os_version: string | null;
  source: string | null;
  version: string | null;
  locale: string | null;
}
interface Records {
  rows?: DownloadClickRecord[];
  total?: number;
}
interface Filters {
  day: string;
  platform: string;
}

const fact = (field: keyof DownloadClickRecord, headerName: string, width: number) => ({
  field,
  headerName,
  width,
  valueFormatter: (value: string | null) => value || '—',
});

const COLUMNS = [
  {
    field: 'created_at',
    headerName: 'When',
    width: 160,
    renderCell: ({ value }: { value?: string }) => (
      <span title={formatDateTime(value, 'YYYY-MM-DD HH:mm:ss')}>
        {formatDateTime(value, 'DD.MM.YYYY HH:mm')}
      </span>
    ),
  },
  {
    field: 'platform',
    headerName: 'Platform',
    width: 170,
    renderCell: ({ value = '' }: { value?: string }) => (
      <PlatformSwatch platform={value}>{value}</PlatformSwatch>
    ),
  },
  fact('os_version', 'OS', 150),
  { ...fact('source', 'Button', 180), flex: 1 },
  fact('version', 'Version', 110),
  fact('locale', 'Language', 110),
];

const NOTHING_YET = 'The web site counts them. It is no part of this program.';

/** Each single press, in pages. */
export const DownloadRecordsTable = ({ initialDay = '' }: { initialDay?: string }) => {
  const [error, setError] = useState<string | null>(null);
  const { table } = useServerTable<DownloadClickRecord, Filters>({
    first: { orderBy: 'created_at', orderDirection: 'desc', pageSize: 25, day: initialDay, platform: '' },
    clearedSort: 'goes back',
    load: async ({ page, pageSize, orderBy, orderDirection, day, platform }) => {
      setError(null);
      try {
        const reply = await apiClient.get<Records & { data?: Records }>('/metrics/download/records', {
          page,
          pageSize,
          sort: orderBy,
          direction: orderDirection,
          ...(day && { day }),
          ...(platform && { platform }),
        });
        const { rows = [], total = 0 } = reply.data.data ?? reply.data;
        const headers = { 'x-total-count': String(total) };
        return { ...reply, headers, data: { data: rows } } as Reply<Wrapped<DownloadClickRecord[]>>;
      } catch (failure) {
        setError(failureText(failure, 'Could not load records.'));
        return undefined;
      }
    },
  });
  const { query, onQuery, total } = table;
  const { day, platform } = query as typeof query & Filters;
  const filter = (change: Partial<Filters>) => onQuery(change as Partial<typeof query>);

  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 1.5 }}>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'end', gap: 1.5 }}>
        <TextField
          id="downloads-day"
          type="date"
          label="Day"
          value={day}
          onChange={({ target }) => filter({ day: target.value })}
        />
        <TextField
          id="downloads-platform"
          select
          label="Platform"
          value={platform || 'all'}
          onChange={({ target }) => filter({ platform: target.value === 'all' ? '' : target.value })}
          sx={{ minWidth: 190 }}
        >
          <MenuItem value="all">All platforms</MenuItem>
          {PLATFORMS.map(({ key, name }) => (
            <MenuItem key={key} value={key}>
              <PlatformSwatch platform={key}>{name}</PlatformSwatch>
            </MenuItem>
          ))}
        </TextField>
        {(day || platform) && (
          <AppButton className="main-btn-secondary" onClick={() => filter({ day: '', platform: '' })}>
            Clear filters
          </AppButton>
        )}
        <Box role="status" sx={{ ml: 'auto', py: 1, color: 'text.secondary' }}>
          {total.toLocaleString()} record{total !== 1 && 's'}
          {day && ` on ${day}`}
        </Box>
      </Box>
      {error && <CouldNotLoad text={error} />}
      <Box sx={{ height: 620, display: 'grid' }}>
        <PagedTable
          {...table}
          label="Records"
          columns={COLUMNS}
          emptyTitle="No clicks recorded in this range yet."
          empty={day || platform ? undefined : NOTHING_YET}
        />
      </Box>
    </Box>
  );
};
