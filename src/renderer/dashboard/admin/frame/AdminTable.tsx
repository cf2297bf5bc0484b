import type { GridColDef, GridValidRowModel } from '@mui/x-data-grid';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import type { useServerTable } from '#renderer/ui/table/useServerTable.ts';

const SEARCH_DELAY_MS = 600;

interface Props<Row extends GridValidRowModel> {
  title: string;
  count?: string;
  searchLabel?: string;
  searchDelayMs?: number;
  /** Buttons of the tool as a whole. */
  buttons?: ReactNode;
  /** Between the title's line and the table. */
  filters?: ReactNode;
  table: ReturnType<typeof useServerTable<Row>>['table'];
  columns: GridColDef<Row>[];
  /** What one can do with a row, as `RowAction`s; `actionsWidth` leaves them room. */
  actions?(row: Row): ReactNode;
  actionsWidth?: number;
  /** The field that names a row: it stays in sight. */
  nameField: string;
  /** What else the table may do. */
  more?: Pick<
    ComponentProps<typeof PagedTable<Row & { id: string | number }>>,
    'pageSizes' | 'empty' | 'selected' | 'onSelect'
  >;
}

/** A tool that is one table: its title, count, search and buttons in a line, and below it the rows. */
export const AdminTable = <Row extends GridValidRowModel & { id: string | number }>({
  title,
  count,
  searchLabel,
  searchDelayMs = SEARCH_DELAY_MS,
  buttons,
  filters,
  table,
  columns,
  actions,
  actionsWidth = 84,
  nameField,
  more,
}: Props<Row>) => {
  const t = useTranslate();
  const { query, onQuery } = table;
  const all: GridColDef<Row>[] = actions
    ? [
        {
          field: 'actions',
          headerName: '',
          sortable: false,
          width: actionsWidth,
          renderCell: ({ row }) => actions(row),
        },
        ...columns,
      ]
    : columns;
  return (
    <>
      <PageHeader
        title={title}
        count={count}
        actions={
          <>
            {searchLabel && (
              <SearchField
                value={query.q}
                onSearch={(q) => onQuery({ q })}
                label={searchLabel}
                delayMs={searchDelayMs}
                sx={{ width: 'clamp(180px, 22vw, 260px)' }}
              />
            )}
            {buttons}
          </>
        }
      />
      {filters}
      <PagedTable
        label={title}
        columns={all}
        {...table}
        {...more}
        stays={['actions', nameField]}
        emptyTitle={t(query.q ? 'manageResources.noResourcesMatch' : 'manageResources.noRows')}
      />
    </>
  );
};
