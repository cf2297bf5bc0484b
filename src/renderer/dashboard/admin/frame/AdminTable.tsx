import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import type { GridColDef, GridValidRowModel } from '@mui/x-data-grid';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { SearchField } from '#renderer/ui/table/SearchField.tsx';
import type { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { STOP_SIGN, useConfirm } from '#renderer/ui/useConfirm.tsx';

const SEARCH_DELAY_MS = 600;

interface Deletion<Row> {
  question: string;
  /** What goes with the row. */
  contentOf?(row: Row): string;
  nameOf(row: Row): string | number;
  run(row: Row): Promise<unknown>;
  reload(): unknown;
}

interface Props<Row extends GridValidRowModel> {
  title: string;
  count?: string | undefined;
  searchLabel?: string;
  searchDelayMs?: number;
  /** Buttons of the tool as a whole. */
  buttons?: ReactNode;
  /** Between the title's line and the table. */
  filters?: ReactNode;
  table: ReturnType<typeof useServerTable<Row>>['table'];
  columns: GridColDef<Row>[];
  /** What one can do with a row, as `RowAction`s. */
  actions?(row: Row): ReactNode;
  /** Offered last in each row. */
  deletion?: Deletion<Row>;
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
  deletion,
  nameField,
  more,
}: Props<Row>) => {
  const t = useTranslate();
  const { query, onQuery } = table;
  const [ask, dialog] = useConfirm();
  const deleteAction = ({ question, contentOf, nameOf, run, reload }: Deletion<Row>, row: Row) => (
    <RowAction
      label={t('common.delete')}
      of={nameOf(row)}
      onPress={() =>
        ask({
          title: `${STOP_SIGN} ${question}`,
          ...(contentOf && { content: contentOf(row) }),
          run: () => run(row),
          reload,
        })
      }
    >
      <DeleteOutlined />
    </RowAction>
  );
  const all: GridColDef<Row>[] =
    actions || deletion
      ? [
          {
            field: 'actions',
            headerName: '',
            sortable: false,
            width: actions ? 84 : 52,
            renderCell: ({ row }) => (
              <>
                {actions?.(row)}
                {deletion && deleteAction(deletion, row)}
              </>
            ),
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
                // As wide as its label, whatever the language.
                sx={{ width: `clamp(220px, ${searchLabel.length * 0.55}em + 70px, 320px)` }}
              />
            )}
            {buttons}
          </>
        }
      />
      {filters}
      <PagedTable label={title} columns={all} {...table} {...more} stays={['actions', nameField]} />
      {dialog}
    </>
  );
};
