import Box from '@mui/material/Box';
import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { UsageRow } from '#renderer/dashboard/data/usageRows.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import type { ResultHistoryEntry } from '#shared/records.ts';
import { DAY_HEIGHT, ROW_HEIGHT, UsageRowItem, usageRowStyles } from './UsageRowItem.tsx';
import { groupRowsByDate } from './usageDisplay.ts';

/** Scrolling draws anew once for each of these many px, and has twice as much drawn ahead. */
const STEP = 600;

/** A row or the name of its day, and where it ends. */
type Line = { end: number } & ({ label: string } | { row: UsageRow });

type ListElement = RefObject<HTMLUListElement | null>;

/** How far the list's begin lies above the screen's visible part. */
const hiddenOf = (list: HTMLElement, screen: HTMLElement): number =>
  screen.getBoundingClientRect().top - list.getBoundingClientRect().top;

/** How far the list is scrolled, in whole steps, and how much of it is visible. */
const useView = (list: ListElement) => {
  const [view, setView] = useState({ top: 0, height: 2 * STEP });
  useLayoutEffect(() => {
    const screen = list.current?.closest('main');
    if (!screen) return undefined;
    const measure = () => {
      const top = Math.floor(hiddenOf(list.current!, screen) / STEP) * STEP;
      const height = screen.clientHeight;
      setView((held) => (held.top === top && held.height === height ? held : { top, height }));
    };
    const observer = new ResizeObserver(measure);
    observer.observe(screen);
    screen.addEventListener('scroll', measure, { passive: true });
    return () => {
      observer.disconnect();
      screen.removeEventListener('scroll', measure);
    };
  }, [list]);
  return { from: view.top - 2 * STEP, to: view.top + view.height + 3 * STEP };
};

/** What the user is reading stays where it is when rows come above it. */
const useKeptPlace = (list: ListElement, lines: Line[]) => {
  const held = useRef(lines);
  useLayoutEffect(() => {
    const before = held.current;
    held.current = lines;
    const screen = list.current?.closest('main');
    const hidden = screen ? hiddenOf(list.current!, screen) : 0;
    if (!screen || hidden <= 0) return;
    const first = before.find((line) => 'row' in line && line.end > hidden);
    const id = first && 'row' in first && first.row.id;
    const now = lines.find((line) => 'row' in line && line.row.id === id);
    if (first && now) screen.scrollTop += now.end - first.end;
  }, [list, lines]);
};

interface Props {
  rows: UsageRow[];
  /** Results that are kept on this computer, by the run's id. */
  results: ReadonlyMap<string, ResultHistoryEntry>;
  onMenu(row: UsageRow, anchor: Element): void;
}

/** The runs under their days. Only what is near the visible part is drawn, however long the list is. */
export const UsageRows = ({ rows, results, onMenu }: Props) => {
  const { t, locale } = useLocale();
  const list = useRef<HTMLUListElement>(null);
  const { from, to } = useView(list);

  const lines = useMemo<Line[]>(() => {
    let end = 0;
    const line = (height: number, content: { label: string } | { row: UsageRow }) => {
      end += height;
      return { ...content, end };
    };
    return groupRowsByDate(rows, t, locale).flatMap(({ label, rows: ofDay }) => [
      line(DAY_HEIGHT, { label }),
      ...ofDay.map((row) => line(ROW_HEIGHT, { row })),
    ]);
  }, [rows, t, locale]);
  useKeptPlace(list, lines);

  const first = Math.max(
    0,
    lines.findIndex(({ end }) => end > from),
  );
  const beyond = lines.findIndex(({ end }) => end > to);
  const last = beyond < 0 ? lines.length : beyond;
  const total = lines.at(-1)?.end ?? 0;
  return (
    <Box
      component="ul"
      ref={list}
      sx={usageRowStyles}
      style={{ paddingTop: lines[first - 1]?.end ?? 0, height: total }}
    >
      {lines.slice(first, last).map((line) =>
        'row' in line ? (
          <UsageRowItem
            key={line.row.id}
            row={line.row}
            hasResult={results.has(String(line.row.id))}
            onMenu={onMenu}
          />
        ) : (
          <li key={`day ${line.end}`} className="day">
            <h2>{line.label}</h2>
          </li>
        ),
      )}
    </Box>
  );
};
