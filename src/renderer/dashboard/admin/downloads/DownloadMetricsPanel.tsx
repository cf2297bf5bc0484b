import Box from '@mui/material/Box';
import { useMemo, useState } from 'react';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { Figures } from '../figures/Figures.tsx';
import { useReport } from '../figures/useReport.ts';
import { CouldNotLoad } from './CouldNotLoad.tsx';
import { DownloadCharts } from './DownloadCharts.tsx';
import { DownloadRecordsTable } from './DownloadRecordsTable.tsx';
import { DownloadsByDay } from './DownloadsByDay.tsx';
import { bestDayOf, type DownloadDay, type DownloadMetrics, dayLabel, daysOf } from './downloadDays.ts';

const PERIODS = [
  { name: '28 days', value: 28 },
  { name: '3 months', value: 90 },
  { name: '1 year', value: 365 },
  { name: 'Lifetime', value: 3650 },
] as const;
const VIEWS = ['Records', 'By day', 'Charts'] as const;
type View = (typeof VIEWS)[number];

const LEAD =
  'Every press of a Download button on the website. Counted server-side with no cookie and no identifier, so ' +
  'it is recorded even when the visitor declines cookies — unlike the Meta Pixel and GA4, which most visitors ' +
  'never enable.';

const grouped = (count: unknown) => (Number(count) || 0).toLocaleString();

const figuresOf = (metrics: DownloadMetrics, days: DownloadDay[], period: string) => {
  const best = bestDayOf(days);
  return [
    { name: period, value: grouped(metrics.total), note: 'download clicks', highlighted: true },
    { name: 'Per day', value: ((Number(metrics.total) || 0) / days.length).toFixed(1), note: 'average' },
    { name: 'Best day', value: best?.total ?? 0, note: best ? dayLabel(best.day) : '—' },
    { name: 'Days with clicks', value: `${days.filter(({ total }) => total > 0).length}/${days.length}` },
    {
      name: 'Lifetime',
      value: grouped(metrics.lifetime),
      note: metrics.firstDay ? `since ${metrics.firstDay}` : 'since counting started',
    },
  ];
};

/** How often the program was fetched from the web site. Its texts are in English only. */
const DownloadMetricsPanel = () => {
  const [period, setPeriod] = useState<number>(PERIODS[0].value);
  const [view, setView] = useState<View>('Records');
  const { body, loading, error } = useReport<DownloadMetrics & { data?: DownloadMetrics }>(
    '/metrics/download',
    { days: period },
    { failed: 'Could not load download metrics.' },
  );
  const metrics = body?.data ?? body;
  const days = useMemo(() => daysOf(metrics?.byDay, period, new Date()), [metrics, period]);
  const figures = useMemo(
    () => metrics && figuresOf(metrics, days, PERIODS.find(({ value }) => value === period)!.name),
    [metrics, days, period],
  );

  return (
    <>
      <PageHeader
        title="Download clicks"
        lead={LEAD}
        actions={
          <Segments<number> label="Period" segments={PERIODS} selected={period} onChoose={setPeriod} />
        }
      />
      {loading && <Loader />}
      {!loading && error && <CouldNotLoad text={error} />}
      {!loading && !error && metrics && figures && (
        <Box sx={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 2 }}>
          <Figures figures={figures} />
          <div>
            <Segments<View>
              label="View"
              segments={VIEWS.map((name) => ({ name, value: name }))}
              selected={view}
              onChoose={setView}
            />
          </div>
          {view === 'Records' && <DownloadRecordsTable />}
          {view === 'By day' && <DownloadsByDay days={days} metrics={metrics} />}
          {view === 'Charts' && <DownloadCharts days={days} metrics={metrics} />}
        </Box>
      )}
    </>
  );
};

export default DownloadMetricsPanel;
