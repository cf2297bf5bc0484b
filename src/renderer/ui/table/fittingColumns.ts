/** In a narrow window a table does without its last columns, so that what names a row keeps its room. */
import { useCallback, useMemo, useState } from 'react';

export interface ColumnNeed {
  field: string;
  /** In pixels. Columns without one share the rest; the first of them names the row. */
  width?: number | undefined;
  minWidth?: number | undefined;
  /** However little room there is, as "actions" do. */
  stays?: boolean;
}

/** Enough for two words. */
export const LEAST_WIDTH = 140;

/** The fields that have no place: the last ones first. */
export const columnsWithoutPlace = (columns: readonly ColumnNeed[], room: number): string[] => {
  const main = columns.find(({ width }) => width === undefined);
  const needOf = ({ width, minWidth = LEAST_WIDTH }: ColumnNeed) => width ?? minWidth;
  let need = columns.reduce((sum, column) => sum + needOf(column), 0);
  return [...columns]
    .reverse()
    .filter((column) => {
      if (need <= room || column === main || column.stays || column.field === 'actions') return false;
      need -= needOf(column);
      return true;
    })
    .map(({ field }) => field);
};

/** `columns` stay the same list from one drawing to the next; `roomRef` is for the element around the table. */
export const useFittingColumns = (columns: readonly ColumnNeed[], taken = 0) => {
  const [width, setWidth] = useState(Number.POSITIVE_INFINITY);
  const roomRef = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const observer = new ResizeObserver(() => setWidth(element.clientWidth));
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  const without = useMemo(() => columnsWithoutPlace(columns, width - taken), [columns, width, taken]);
  return { roomRef, without };
};

/** For tables that are drawn by hand: takes these columns out of each row, found by `row`. */
export const leaveOut = (columns: readonly ColumnNeed[], without: readonly string[], row: string) =>
  Object.fromEntries(
    without.map((field) => [
      `& ${row} > :nth-child(${columns.findIndex((column) => column.field === field) + 1})`,
      { display: 'none' },
    ]),
  );
