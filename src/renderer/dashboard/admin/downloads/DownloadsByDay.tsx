import Box from '@mui/material/Box';
import Tooltip from '@mui/material/Tooltip';
import { memo, useMemo, useState } from 'react';
import { Breakdown } from '../figures/Breakdown.tsx';
import { ShareBar } from '../figures/ShareBar.tsx';
import {
  bestDayOf,
  type DownloadDay,
  type DownloadMetrics,
  dayLabel,
  PLATFORMS,
  WEEKDAYS,
  weekdayOf,
} from './downloadDays.ts';
import { PlatformSwatch } from './PlatformSwatch.tsx';
import { partsOf } from './partsOf.ts';

const HEIGHT = 460;
const ROW = 30;
/** How many rows are drawn above and below what is seen. */
const AHEAD = 20;

const SATURDAY = 5;

/** Most rows stay as they are while one scrolls. */
const DayRow = memo(({ day, best, index }: { day: DownloadDay; best: number; index: number }) => {
  const weekday = weekdayOf(day.day);
  return (
    <tr className={day.total ? '' : 'none'} aria-rowindex={index}>
      <th scope="row">
        {dayLabel(day.day)}{' '}
        <span className={weekday >= SATURDAY ? 'weekend' : 'weekday'}>{WEEKDAYS[weekday]}</span>
      </th>
      <td className="total">{day.total}</td>
      <td className="share">
        <ShareBar value={day.total} max={best} />
      </td>
      {PLATFORMS.map(({ key }) => {
        const count = day.byPlatform[key] ?? 0;
        return (
          <td key={key} className={count ? key : 'zero'}>
            {count}
          </td>
        );
      })}
    </tr>
  );
});

const sumsOf = (days: readonly DownloadDay[]) => {
  const sums: Record<string, number> = {};
  let total = 0;
  for (const day of days) {
    total += day.total;
    for (const [platform, count] of Object.entries(day.byPlatform))
      sums[platform] = (sums[platform] ?? 0) + count;
  }
  return { total, sums };
};

interface Props {
  days: DownloadDay[];
  metrics: DownloadMetrics;
}

/** Ten years are 3,650 rows: only those near the visible part are drawn. */
export const DownloadsByDay = ({ days, metrics }: Props) => {
  const [newestFirst, setNewestFirst] = useState(true);
  const [first, setFirst] = useState(0);
  const rows = useMemo(() => (newestFirst ? days.toReversed() : days), [days, newestFirst]);
  const best = useMemo(() => bestDayOf(days)?.total ?? 0, [days]);
  const { total, sums } = useMemo(() => sumsOf(days), [days]);
  const last = Math.min(first + Math.ceil(HEIGHT / ROW) + 3 * AHEAD, rows.length);
  const all = Number(metrics.total) || 0;

  return (
    <>
      <Box
        tabIndex={0}
        component="section"
        aria-label="By day"
        onScroll={({ currentTarget }) => {
          const step = Math.floor(currentTarget.scrollTop / ROW / AHEAD) * AHEAD;
          setFirst(Math.max(0, step - AHEAD));
        }}
        sx={{ maxHeight: HEIGHT, overflow: 'auto', border: 1, borderColor: 'divider', borderRadius: '12px' }}
      >
        <Box component="table" aria-rowcount={rows.length + 2} sx={tableStyles}>
          <thead>
            <tr>
              <th scope="col" aria-sort={newestFirst ? 'descending' : 'ascending'}>
                <Tooltip title="Sort by date" describeChild>
                  <button type="button" onClick={() => setNewestFirst(!newestFirst)}>
                    Day {newestFirst ? '↓' : '↑'}
                  </button>
                </Tooltip>
              </th>
              <th scope="col">Total</th>
              <th scope="col" className="share">
                Share
              </th>
              {PLATFORMS.map(({ key, column }) => (
                <th key={key} scope="col">
                  <PlatformSwatch platform={key}>{column}</PlatformSwatch>
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            <tr aria-hidden style={{ height: first * ROW }} />
            {rows.slice(first, last).map((day, index) => (
              <DayRow key={day.day} day={day} best={best} index={first + index + 2} />
            ))}
            <tr aria-hidden style={{ height: (rows.length - last) * ROW }} />
          </tbody>
          <tfoot>
            <tr>
              <th scope="row">Total</th>
              <td className="total">{total}</td>
              <td />
              {PLATFORMS.map(({ key }) => (
                <td key={key} className={key}>
                  {sums[key] ?? 0}
                </td>
              ))}
            </tr>
          </tfoot>
        </Box>
      </Box>
      <Box
        sx={{
          display: 'grid',
          gap: 1.5,
          gridTemplateColumns: 'repeat(auto-fit, minmax(min(260px, 100%), 1fr))',
        }}
      >
        <Breakdown
          title="By version"
          parts={partsOf(metrics.byVersion)}
          total={all}
          emptyText="No version recorded yet."
        />
        <Breakdown
          title="By button"
          parts={partsOf(metrics.bySource)}
          total={all}
          emptyText="No button recorded yet."
        />
        <Breakdown
          title="By language"
          parts={partsOf(metrics.byLocale)}
          total={all}
          emptyText="No language recorded yet."
        />
      </Box>
    </>
  );
};

const tableStyles = {
  width: '100%',
  borderCollapse: 'separate',
  borderSpacing: 0,
  whiteSpace: 'nowrap',
  fontVariantNumeric: 'tabular-nums',
  '& tr': { height: ROW },
  '& th, & td': { px: 1.5, py: 0, textAlign: 'end', borderBottom: 1, borderColor: 'divider' },
  '& th:first-of-type': { textAlign: 'start' },
  '& tbody th': { fontWeight: 400 },
  '& thead th, & tfoot th, & tfoot td': {
    position: 'sticky',
    zIndex: 1,
    bgcolor: 'background.default',
    fontWeight: 700,
  },
  '& thead th': { top: 0, typography: 'caption', fontWeight: 700, height: 36, color: 'text.secondary' },
  '& tfoot th, & tfoot td': { bottom: 0, borderBottom: 0, borderTop: 1, borderColor: 'divider' },
  '& thead button': { all: 'unset', cursor: 'pointer', '&:focus-visible': { outline: '2px solid' } },
  '& .share': { width: '30%', minWidth: 80, textAlign: 'start' },
  '& .total, & .weekend': { fontWeight: 700 },
  '& .weekday, & .zero': { color: 'text.secondary' },
  '& .none': { color: 'text.secondary', '& .weekday, & .weekend, & .total': { color: 'inherit' } },
  ...Object.fromEntries(
    PLATFORMS.map(({ key, colour }) => [
      `& td.${key}`,
      // On white the colours themselves are too pale to read.
      (theme: { palette: { mode: string } }) => ({
        color: theme.palette.mode === 'light' ? `color-mix(in srgb, ${colour} 55%, black)` : colour,
      }),
    ]),
  ),
};
