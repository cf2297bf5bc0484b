import DeleteOutlined from '@mui/icons-material/DeleteOutlined';
import { useNavigate } from 'react-router';
import { type Ticket, ticketTypeLabel } from '#renderer/dashboard/data/ticketRecords.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import { localDateTime } from '#renderer/ui/formatDateTime.ts';
import { RecordRow, RecordRows } from './RecordRows.tsx';

const COLUMNS = [
  { field: 'title', minWidth: 260 },
  { field: 'type', width: 140 },
  { field: 'created', width: 185 },
  { field: 'actions', width: 60 },
];

interface Props {
  tickets: readonly Ticket[];
  completed: boolean;
  onDelete(ticket: Ticket): void;
}

export const TicketList = ({ tickets, completed, onDelete }: Props) => {
  const { t, locale } = useLocale();
  const navigate = useNavigate();
  return (
    <RecordRows
      columns={COLUMNS}
      heads={[
        t('support.title'),
        t('support.type'),
        t('support.createdAt'),
        completed ? t('support.actions') : '',
      ]}
    >
      {tickets.map((ticket) => (
        <RecordRow
          key={ticket.id}
          title={ticket.title}
          unread={ticket.unread}
          onOpen={() => void navigate(`/customer-support/${ticket.id}`)}
          action={{ label: t('common.delete'), icon: <DeleteOutlined />, run: () => onDelete(ticket) }}
        >
          <span>{ticketTypeLabel(ticket.type, t)}</span>
          <span>{localDateTime(ticket.createdAt, locale)}</span>
        </RecordRow>
      ))}
    </RecordRows>
  );
};
