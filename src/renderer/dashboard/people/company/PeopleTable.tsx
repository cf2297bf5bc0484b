import Add from '@mui/icons-material/Add';
import Box from '@mui/material/Box';
import type { ComponentProps, ReactNode } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { Segments } from '#renderer/ui/form/Segments.tsx';
import { PagedTable } from '#renderer/ui/table/PagedTable.tsx';
import { SearchRow } from '#renderer/ui/table/SearchRow.tsx';

export const PEOPLE = '/company/users/list';
export const INVITATIONS = '/company/users/invitations';

type TableProps<Row extends { id: number }> = ComponentProps<typeof PagedTable<Row>>;

interface Props<Row extends { id: number }> {
  table: Omit<TableProps<Row>, 'label' | 'columns' | 'emptyTitle'>;
  columns: TableProps<Row>['columns'];
  add: string;
  onAdd(): void;
  /** Between the search and the rows. */
  children?: ReactNode;
}

/** One of the company's two lists of people, and the way to the other. */
export const PeopleTable = <Row extends { id: number }>({
  table,
  columns,
  add,
  onAdd,
  children,
}: Props<Row>) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const segments = [
    { value: PEOPLE, name: t('company.tabUsersAccount') },
    { value: INVITATIONS, name: t('company.tabInvitations') },
  ];
  const shown = segments.find(({ value }) => pathname.startsWith(value)) ?? segments[0]!;
  return (
    <>
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5, mb: 2 }}>
        <Segments
          label={t('company.tabsAria')}
          segments={segments}
          selected={shown.value}
          onChoose={(path) => void navigate(path)}
        />
        <Box sx={{ flex: '1 1 380px' }}>
          <SearchRow
            query={table.query}
            onQuery={table.onQuery}
            label={t('company.searchByEmailShort')}
            minWidth={170}
          >
            <AppButton className="main-btn-primary" icon={<Add />} onClick={onAdd}>
              {add}
            </AppButton>
          </SearchRow>
        </Box>
      </Box>
      {children}
      <PagedTable<Row> {...table} label={shown.name} columns={columns} />
    </>
  );
};
