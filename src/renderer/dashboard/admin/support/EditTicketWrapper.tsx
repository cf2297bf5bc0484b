/** A user's ticket as support sees it: its state, what was written, and a place to answer. */
import Box from '@mui/material/Box';
import MenuItem from '@mui/material/MenuItem';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import {
  adminChangeTicketProperties,
  adminGetTicket,
  adminRefreshMessages,
} from '#renderer/dashboard/data/adminActions.ts';
import { useAdmin } from '#renderer/dashboard/data/adminStore.ts';
import { TICKET_TYPES, type Ticket } from '#renderer/dashboard/data/ticketRecords.ts';
import { MessageComposer } from '#renderer/dashboard/help/support/MessageComposer.tsx';
import { MessageThread } from '#renderer/dashboard/help/support/MessageThread.tsx';
import { useOpenTicket } from '#renderer/dashboard/help/support/useOpenTicket.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { pathOfTab } from '../frame/adminTabs.ts';

const STATUSES = ['active', 'completed'] as const;
const SUPPORT_TAB = pathOfTab(3);
const texts = 'adminDashboard.customerSupport';

/** Both lists show a choice at once, and the ticket's own value again when the service refuses it. */
const TicketState = ({ ticket }: { ticket: Ticket }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [chosen, setChosen] = useState<Partial<Pick<Ticket, 'status' | 'type'>>>({});
  // biome-ignore lint/correctness/useExhaustiveDependencies: what came last from the service holds
  useEffect(() => setChosen({}), [ticket]);

  const choose = async (field: 'status' | 'type', value: string) => {
    setChosen((now) => ({ ...now, [field]: value }));
    const reply = await dispatch(adminChangeTicketProperties(ticket.id, { [field]: value }));
    if (!reply) return setChosen((now) => ({ ...now, [field]: ticket[field] }));
    const { id } = reply.data.data;
    const text =
      field === 'status'
        ? t(`${texts}.ticketUpdatedStatus`, { id, status: value })
        : t(`${texts}.ticketUpdatedType`, { id, type: value });
    dispatch(setSnackbarMessage(text, 'success'));
  };

  return (['status', 'type'] as const).map((field) => (
    <TextField
      key={field}
      select
      id={`ticket-${field}`}
      label={t(`${texts}.${field}`)}
      value={chosen[field] ?? ticket[field]}
      onChange={({ target }) => void choose(field, target.value)}
      sx={{ width: 170 }}
    >
      {(field === 'status' ? STATUSES : TICKET_TYPES).map((value) => (
        <MenuItem key={value} value={value}>
          {t(`${texts}.${value}`)}
        </MenuItem>
      ))}
    </TextField>
  ));
};

const OpenTicket = ({ ticketId }: { ticketId: string }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const stored = useAdmin((state) => state.ticketDetails);
  const ownId = useShared((state) => state.usersReducer.user?.id);
  const { ticket, failed, reload, refresh } = useOpenTicket({
    id: ticketId,
    stored,
    open: adminGetTicket,
    refresh: adminRefreshMessages,
  });
  const back = { label: t(`${texts}.back`), onClick: () => void navigate(SUPPORT_TAB) };
  if (!ticket)
    return (
      <>
        <PageHeader title={t('adminDashboard.tabCustomerSupport')} back={back} />
        {failed ? <ErrorState onRetry={() => void reload()} /> : <Loader />}
      </>
    );

  const { id, title, type, user, email, ticketMessages = [] } = ticket;
  const answered = async () => {
    await refresh();
    await dispatch(adminChangeTicketProperties(id, { unread: true }));
  };
  return (
    <>
      <PageHeader
        title={t(`${texts}.ticketTitle`, { title: title || '-' })}
        lead={<bdi>{email}</bdi>}
        back={back}
        actions={<TicketState ticket={ticket} />}
      />
      {type !== 'companyMeeting' && (
        <Box sx={{ p: 2.5, mb: 3, border: 1, borderColor: 'divider', borderRadius: '16px' }}>
          <MessageComposer ticketId={id} onSent={answered} />
        </Box>
      )}
      {ticketMessages.length ? (
        <MessageThread
          messages={ticketMessages}
          ownId={ownId}
          authorOf={(_, isOwn) => (isOwn ? { name: 'You' } : { name: user, email })}
        />
      ) : (
        <Typography color="textSecondary">{t('support.noMessages')}</Typography>
      )}
    </>
  );
};

const EditTicketWrapper = () => {
  const { ticketId = '' } = useParams();
  return <OpenTicket key={ticketId} ticketId={ticketId} />;
};

export default EditTicketWrapper;
