import SearchOff from '@mui/icons-material/SearchOff';
import Box from '@mui/material/Box';
import { DataGrid, type GridColDef, type GridValidRowModel } from '@mui/x-data-grid';
import { createContext, type ReactNode, useContext, useMemo } from 'react';
import { useTranslate } from '../../foundation/translation.tsx';
import { EmptyState } from '../EmptyState.tsx';
import { ErrorState } from '../ErrorState.tsx';
import { LEAST_WIDTH, useFittingColumns } from './fittingColumns.ts';
import { stayingColumns, tellCutText, uncover } from './gridCells.ts';
import { type ClearedSort, sortAfter, type TableQuery, type TableSort } from './tableQuery.ts';

const PAGE_SIZES = [10, 20, 50];

/** For screens whose users scan many rows: low rows in a frame that fills the height that is left. */
export const DenseTables = createContext(false);

/** A grid holds nothing but these, also where it says that it is empty. */
const ROW = { role: 'row' };
const CELL = { role: 'gridcell' };

const NONE: readonly string[] = [];
const CHECKBOX_WIDTH = 50;

interface Props<Row extends GridValidRowModel> {
  /** What the rows are, for screen readers. */
  label: string;
  columns: GridColDef<Row>[];
  rows: Row[];
  pageSizes?: readonly number[];
  /** Fields that stay in sight while the others scroll sideways below them. Their columns need a `width`. */
  stays?: readonly string[];
  /** The number of rows on all pages. */
  total: number;
  loading: boolean;
  query: TableQuery;
  onQuery(change: Partial<TableQuery>): void;
  clearedSort?: ClearedSort;
  /** The sort that the table opened with, where a cleared sort goes back to it. */
  firstSort?: TableSort;
  /** Shown in place of the rows when the last load failed. */
  onRetry?: (() => void) | undefined;
  /** What stands where no rows are: why, and what to do. */
  empty?: ReactNode;
  emptyTitle?: string;
  /** Filters are set: others may find something. */
  narrowed?: boolean;
  selected?: ReadonlySet<Row['id']>;
  onSelect?(ids: Set<Row['id']>): void;
  maySelect?(row: Row): boolean;
  /** A click on a row, but for its column "actions". */
  onOpen?(row: Row): void;
}

/** Rows that the service pages and sorts. */
export const PagedTable = <Row extends GridValidRowModel & { id: string | number }>({
  label,
  columns,
  rows,
  pageSizes = PAGE_SIZES,
  stays = NONE,
  total,
  loading,
  query,
  onQuery,
  clearedSort,
  firstSort,
  onRetry,
  empty,
  narrowed = query.q !== '',
  emptyTitle,
  selected,
  onSelect,
  maySelect,
  onOpen,
}: Props<Row>) => {
  const t = useTranslate();
  const dense = useContext(DenseTables);
  const { page, pageSize, orderBy, orderDirection } = query;
  // The grid mounts a new component anew.
  const NoRows = useMemo(
    () => () => (
      <div {...ROW}>
        <div {...CELL}>
          <EmptyState
            {...(narrowed && { icon: <SearchOff /> })}
            title={emptyTitle ?? t('manageResources.noRows')}
          >
            {empty ?? (narrowed && t('manageResources.noResourcesMatch'))}
          </EmptyState>
        </div>
      </div>
    ),
    [t, emptyTitle, empty, narrowed],
  );
  // For the grid a new list is a new order, which begins on the first page.
  const sortModel = useMemo(
    () => (orderBy ? [{ field: orderBy, sort: orderDirection }] : []),
    [orderBy, orderDirection],
  );
  const staying = useMemo(() => stayingColumns(columns, stays), [columns, stays]);
  const needs = useMemo(
    () =>
      columns.map(({ flex, ...column }) =>
        flex ? { minWidth: LEAST_WIDTH, ...column, width: undefined, flex } : { width: 100, ...column },
      ),
    [columns],
  );
  const { roomRef, without } = useFittingColumns(needs, onSelect ? CHECKBOX_WIDTH : 0);
  // Who scans many rows scrolls to the other columns.
  const unseen = useMemo(
    () => (dense ? {} : Object.fromEntries(without.map((field) => [field, false]))),
    [dense, without],
  );
  if (onRetry && rows.length === 0) return <ErrorState onRetry={onRetry} />;
  return (
    <Box
      ref={roomRef}
      onMouseOver={tellCutText}
      onFocus={staying.width > 0 ? (event) => uncover(event, staying.width) : undefined}
      sx={{
        display: 'grid',
        // The words in an empty one need room.
        minHeight: rows.length > 0 ? undefined : 384,
        ...(dense && { flex: '1 1 0', gridTemplateRows: 'minmax(0, 1fr)' }),
      }}
    >
      <DataGrid<Row>
        aria-label={label}
        columns={needs as GridColDef<Row>[]}
        columnVisibilityModel={unseen}
        rows={rows}
        rowCount={total}
        loading={loading}
        disableColumnMenu
        disableRowSelectionOnClick
        rowHeight={dense ? 36 : 48}
        columnHeaderHeight={44}
        // Else the cells that stay would be taken out as soon as they belong outside.
        disableVirtualization={staying.width > 0}
        paginationMode="server"
        pageSizeOptions={[...pageSizes]}
        paginationModel={{ page, pageSize }}
        onPaginationModelChange={(next) => {
          // The rows of another size stand on other pages.
          onQuery(next.pageSize === pageSize ? { page: next.page } : { page: 0, pageSize: next.pageSize });
        }}
        sortingMode="server"
        sortModel={sortModel}
        onSortModelChange={([next]) => {
          const sort = next?.sort ? { orderBy: next.field, orderDirection: next.sort } : null;
          onQuery(sortAfter(query, sort, firstSort ?? query, clearedSort));
        }}
        checkboxSelection={Boolean(onSelect)}
        {...(selected && { rowSelectionModel: { type: 'include', ids: new Set(selected) } })}
        {...(maySelect && { isRowSelectable: ({ row }: { row: Row }) => maySelect(row) })}
        onRowSelectionModelChange={({ type, ids }) => {
          const all = rows.filter((row) => maySelect?.(row) ?? true).map(({ id }) => id);
          onSelect?.(
            new Set(type === 'include' ? ([...ids] as Row['id'][]) : all.filter((id) => !ids.has(id))),
          );
        }}
        {...(onOpen && {
          onRowClick: ({ row }: { row: Row }, { target }: { target: EventTarget }) => {
            if (!(target as Element).closest('[data-field="actions"]')) onOpen(row);
          },
        })}
        slots={{ noRowsOverlay: NoRows }}
        slotProps={{ loadingOverlay: { variant: 'linear-progress', noRowsVariant: 'skeleton' } }}
        sx={{
          border: 1,
          borderColor: 'divider',
          borderRadius: '12px',
          bgcolor: 'background.default',
          '& .MuiDataGrid-container--top [role=row], & .MuiDataGrid-columnHeader': {
            bgcolor: 'background.default',
          },
          '& .MuiDataGrid-columnHeader .MuiDataGrid-sortButton': { bgcolor: 'transparent' },
          '& .MuiDataGrid-sortIcon': { fontSize: '1.6rem' },
          '& .MuiDataGrid-footerContainer': { borderColor: 'divider' },
          // The handles matter only to somebody who is about to pull one.
          '& .MuiDataGrid-columnHeaders:not(:hover) .MuiDataGrid-columnSeparator': { opacity: 0 },
          ...staying.styles,
          '--DataGrid-rowBorderColor': (theme) => theme.palette.divider,
          '& .MuiDataGrid-columnHeaderTitle': {
            typography: 'caption',
            color: 'text.secondary',
            lineHeight: 1.4,
            whiteSpace: 'normal',
          },
          '& .MuiDataGrid-row': { cursor: onOpen && 'pointer' },
          '& .MuiDataGrid-cell > :is(b, strong, bdi, span)': { overflow: 'hidden', textOverflow: 'ellipsis' },
          // Plain texts stay blocks, which are cut with an ellipsis.
          '& .MuiDataGrid-cell:has(> *)': { display: 'flex', alignItems: 'center' },
        }}
      />
    </Box>
  );
};
