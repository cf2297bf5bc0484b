import Box from '@mui/material/Box';
import { type RefObject, useLayoutEffect, useMemo, useRef } from 'react';
import { Breakdown } from '../figures/Breakdown.tsx';
import { FigureCard } from '../figures/FigureCard.tsx';
import {
  bestDayOf,
  clicksText,
  type DownloadDay,
  type DownloadMetrics,
  dayLabel,
  platformColour,
  WEEKDAYS,
  weekdayOf,
} from './downloadDays.ts';
import { partsOf } from './partsOf.ts';

const BAR_HEIGHT = 150;
/** The least height of a bar, so that a day without clicks is seen to be there. */
const LOWEST = 2;
const LABELLED = [0, 2, 4, 6];
/** Few days get a date at each Monday, many one at each month. */
const MANY = 60;

/** Whoever looks at a period begins with today, which stands at the end. */
const useNewestEnd = (of: unknown): RefObject<HTMLDivElement | null> => {
  const box = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other days, another end
  useLayoutEffect(() => {
    if (box.current) box.current.scrollLeft = box.current.scrollWidth;
  }, [of]);
  return box;
};

const DailyBars = ({ days, best }: { days: DownloadDay[]; best: number }) => {
  const box = useNewestEnd(days);
  const hasDate = ({ day }: DownloadDay) => (days.length > MANY ? day.endsWith('-01') : weekdayOf(day) === 0);
  return (
    <Box component="section" ref={box} dir="ltr" tabIndex={0} aria-label="Daily" sx={barStyles}>
      {days.map((day) => (
        <div key={day.day} className={day.total ? 'day' : 'day none'} title={clicksText(day)}>
          <i style={{ height: `${Math.max(LOWEST, best ? (100 * day.total) / best : 0)}%` }} />
          {hasDate(day) && <span>{dayLabel(day.day)}</span>}
        </div>
      ))}
    </Box>
  );
};

const barStyles = {
  display: 'flex',
  gap: '2px',
  overflowX: 'auto',
  pb: 0.5,
  '& .day': { position: 'relative', flex: '1 0 6px', height: BAR_HEIGHT, mb: '22px' },
  '& i': { position: 'absolute', insetInline: 0, bottom: 0, bgcolor: 'primary.main', borderRadius: '2px' },
  '& .none i': { bgcolor: 'action.disabledBackground' },
  '& .day:hover i': { filter: 'brightness(1.25)' },
  '& span': { position: 'absolute', top: '100%', typography: 'caption', color: 'text.secondary' },
  '& .day:last-child span': { insetInlineEnd: 0 },
};

/** Square roots, so that one great day doesn't make all others look like nothing. */
const strengthOf = (count: number, best: number): number =>
  0.18 + 0.78 * Math.min(1, Math.sqrt(count / Math.max(best, 1)));

const Cell = ({ day, best }: { day: DownloadDay; best: number }) => (
  <i title={clicksText(day)} className={day.total ? '' : 'none'}>
    {day.total > 0 && <b style={{ opacity: strengthOf(day.total, best) }} />}
  </i>
);

const SCALE = [0, 0.04, 0.2, 0.5, 0.75, 1];

const HeatMap = ({ days, best }: { days: DownloadDay[]; best: number }) => {
  const box = useNewestEnd(days);
  const blanks = weekdayOf(days[0]!.day);
  return (
    <Box dir="ltr" sx={heatStyles}>
      <Box sx={{ display: 'flex', gap: 1 }}>
        <div className="weeks names" aria-hidden>
          {WEEKDAYS.map((name, index) => (
            <span key={name}>{LABELLED.includes(index) && name}</span>
          ))}
        </div>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll it */}
        <section ref={box} className="map" tabIndex={0} aria-label="Calendar">
          <div className="weeks">
            {WEEKDAYS.slice(0, blanks).map((name) => (
              <i key={name} className="none" />
            ))}
            {days.map((day) => (
              <Cell key={day.day} day={day} best={best} />
            ))}
          </div>
        </section>
      </Box>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: '4px', mt: 1, typography: 'caption' }}>
        0
        {SCALE.map((part) => (
          <i key={part} className="none">
            {part > 0 && <b style={{ opacity: strengthOf(part, 1) }} />}
          </i>
        ))}
        {best}
      </Box>
    </Box>
  );
};

const heatStyles = {
  color: 'text.secondary',
  '& .map': { overflowX: 'auto', pb: 0.5 },
  '& .weeks': {
    display: 'grid',
    gridTemplateRows: 'repeat(7, 18px)',
    gridAutoFlow: 'column',
    gridAutoColumns: 18,
    gap: '3px',
  },
  '& .names': { gridAutoColumns: 'auto', typography: 'caption', lineHeight: '18px' },
  '& i': { display: 'block', width: 18, height: 18, borderRadius: '4px', overflow: 'hidden' },
  '& .none': { bgcolor: 'action.hover' },
  '& b': { display: 'block', height: '100%', bgcolor: 'primary.main' },
};

export const DownloadCharts = ({ days, metrics }: { days: DownloadDay[]; metrics: DownloadMetrics }) => {
  const best = useMemo(() => bestDayOf(days)?.total ?? 0, [days]);
  return (
    <>
      <FigureCard title="Daily">
        <DailyBars days={days} best={best} />
      </FigureCard>
      <FigureCard title="Calendar — darker means more clicks that day">
        <HeatMap days={days} best={best} />
      </FigureCard>
      <Breakdown
        title="By platform"
        parts={partsOf(metrics.byPlatform, platformColour)}
        total={Number(metrics.total) || 0}
        emptyText="No clicks recorded in this range yet."
      />
    </>
  );
};
