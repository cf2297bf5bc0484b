import EditOutlined from '@mui/icons-material/EditOutlined';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import type { GridColDef } from '@mui/x-data-grid';
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { adminDeleteTicket, adminGetTickets } from '#renderer/dashboard/data/adminActions.ts';
import {
  TICKET_TYPES,
  type Ticket,
  type TicketStatus,
  ticketTypeLabel,
} from '#renderer/dashboard/data/ticketRecords.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import { BoldCell } from '#renderer/ui/table/BoldCell.tsx';
import { RowAction } from '#renderer/ui/table/RowAction.tsx';
import { useServerTable } from '#renderer/ui/table/useServerTable.ts';
import { AdminTable } from '../frame/AdminTable.tsx';

const SEARCH_DELAY_MS = 1000;
const STATUSES = ['active', 'completed'] as const;
const texts = 'adminDashboard.customerSupport';

interface Filters {
  /** Empty for tickets of all types. */
  type: string;
  status: TicketStatus;
}

interface ChipsProps {
  chosen: string;
  options: readonly (readonly [value: string, label: string])[];
  onChoose(value: string): void;
}

const Chips = ({ chosen, options, onChoose }: ChipsProps) => (
  <Box role="group" sx={{ display: 'flex', flexWrap: 'wrap', gap: 1 }}>
    {options.map(([value, label]) => (
      <Chip
        key={value}
        label={label}
        color={value === chosen ? 'primary' : 'default'}
        variant={value === chosen ? 'filled' : 'outlined'}
        aria-pressed={value === chosen}
        onClick={() => onChoose(value)}
      />
    ))}
  </Box>
);

/** Every user's questions to support. */
const CustomerSupportComponentWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { table, reload } = useServerTable<Ticket, Filters>({
    first: { orderBy: 'createdAt', orderDirection: 'desc', type: '', status: 'active' },
    load: ({ page, type, ...query }) =>
      dispatch(adminGetTickets({ ...query, page: page + 1, type: type || TICKET_TYPES.join(',') })),
  });
  const { query, onQuery } = table;
  const { type, status } = query as typeof query & Filters;
  const filter = (change: Partial<Filters>) => onQuery(change);

  const columns = useMemo((): GridColDef<Ticket>[] => {
    const column = (
      field: keyof Ticket,
      name: 'userId' | 'title' | 'email' | 'user' | 'status',
      width: number,
    ) => ({
      field,
      headerName: t(`${texts}.${name}`),
      width,
      renderCell: ({ value }: { value?: string }) => <BoldCell>{value}</BoldCell>,
    });
    return [
      column('user_id', 'userId', 90),
      {
        field: 'type',
        headerName: t(`${texts}.type`),
        width: 150,
        renderCell: ({ row }) => <BoldCell>{ticketTypeLabel(row.type, t, texts)}</BoldCell>,
      },
      column('title', 'title', 280),
      column('email', 'email', 220),
      column('user', 'user', 170),
      column('status', 'status', 110),
      {
        field: 'createdAt',
        headerName: t(`${texts}.creationDate`),
        width: 190,
        renderCell: ({ row }) => <BoldCell>{formatDateTime(row.createdAt)}</BoldCell>,
      },
    ];
  }, [t]);

  return (
    <AdminTable
      title={t('adminDashboard.tabCustomerSupport')}
      searchLabel={t(`${texts}.searchByUserEmail`)}
      searchDelayMs={SEARCH_DELAY_MS}
      table={table}
      columns={columns}
      nameField="title"
      deletion={{
        question: t(`${texts}.deleteTicketConfirm`),
        nameOf: ({ title }) => title,
        run: async ({ id }) => {
          if (await dispatch(adminDeleteTicket(id)))
            dispatch(setSnackbarMessage(t(`${texts}.ticketDeletedSuccess`), 'success'));
        },
        reload,
      }}
      filters={
        <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5, columnGap: 4, mb: 2 }}>
          <Chips
            chosen={status}
            options={STATUSES.map((name) => [name, t(`${texts}.${name}`)])}
            onChoose={(name) => filter({ status: name as TicketStatus })}
          />
          <Chips
            chosen={type}
            options={[
              ['', t(`${texts}.all`)],
              ...TICKET_TYPES.map((name) => [name, t(`${texts}.${name}`)] as const),
            ]}
            onChoose={(name) => filter({ type: name === type ? '' : name })}
          />
        </Box>
      }
      actions={(ticket) => (
        <RowAction
          label={t(`${texts}.editTicket`)}
          of={ticket.title}
          onPress={() => void navigate(`/admin-dashboard/customer-support/${ticket.id}`, { replace: true })}
        >
          <EditOutlined />
        </RowAction>
      )}
    />
  );
};

export default CustomerSupportComponentWrapper;
