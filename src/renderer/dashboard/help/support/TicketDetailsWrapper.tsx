/** A user's own ticket: what was written, and a place to answer. */
import ArrowBack from '@mui/icons-material/ArrowBack';
import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { useNavigate, useParams } from 'react-router';
import { adminChangeTicketProperties } from '#renderer/dashboard/data/adminActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { chatTypeLabel, type Ticket } from '#renderer/dashboard/data/ticketRecords.ts';
import { getTicket, refreshMessages } from '#renderer/dashboard/data/ticketsService.ts';
import { useServerOffers } from '#renderer/dashboard/data/useServerOffers.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { TextLink } from '#renderer/ui/TextLink.tsx';
import { MessageComposer } from './MessageComposer.tsx';
import { MessageThread } from './MessageThread.tsx';
import { useOpenTicket } from './useOpenTicket.ts';

const TicketCard = ({ ticket, refresh }: { ticket: Ticket; refresh(): Promise<unknown> }) => {
  const t = useTranslate();
  const isAnswered = useServerOffers().support;
  const { id, title, type, status, ticketMessages = [] } = ticket;
  return (
    <Box component="section" sx={{ p: 2.5, border: 1, borderColor: 'divider', borderRadius: '16px' }}>
      <Box sx={{ display: 'flex', alignItems: 'flex-start', gap: 2 }}>
        <Typography variant="h4" component="h1" sx={{ flex: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
          <bdi>{title || '-'}</bdi>
        </Typography>
        {type && <Chip label={chatTypeLabel(type, t)} />}
      </Box>
      {status !== 'completed' && (
        <Typography color="textSecondary" sx={{ mt: 0.5 }}>
          {t('support.useFormBelowToWriteMessage')}
        </Typography>
      )}
      {isAnswered && status !== 'completed' && ticketMessages.length === 1 && (
        <Typography sx={{ mt: 1 }}>
          <b>{t('support.note')}</b> {t('support.noteText')}
        </Typography>
      )}
      <Box sx={{ mt: 2 }}>
        <MessageComposer ticketId={id} completed={status === 'completed'} onSent={refresh} />
      </Box>
    </Box>
  );
};

const SupportChatWrapper = ({ ticketId }: { ticketId: string }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const stored = useDashboard((state) => state.customerSupportReducer.ticketDetails);
  const user = useDashboard((state) => state.usersReducer.user);
  const { ticket, failed, reload, refresh } = useOpenTicket({
    id: ticketId,
    stored,
    open: getTicket,
    refresh: refreshMessages,
  });

  useEffect(() => {
    // Behind a hidden window nobody has read it.
    if (ticket?.unread && !document.hidden)
      void dispatch(adminChangeTicketProperties(ticket.id, { unread: false }));
  }, [dispatch, ticket]);

  if (!ticket) return failed ? <ErrorState onRetry={() => void reload()} /> : <Loader />;
  const { ticketMessages = [] } = ticket;
  return (
    <>
      <TicketCard key={ticketId} ticket={ticket} refresh={refresh} />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'baseline', gap: 1.5, mt: 4, mb: 2 }}>
        <Typography component="h2" sx={{ fontWeight: 700 }}>
          {t('support.viewMessagesBelow')}
        </Typography>
        <Tooltip title={t('support.moreInfoTooltip')}>
          <Typography component="span" color="textSecondary" tabIndex={0}>
            {t('support.moreInfo')}
          </Typography>
        </Tooltip>
      </Box>
      {ticketMessages.length === 0 ? (
        <Typography color="textSecondary">{t('support.noMessages')}</Typography>
      ) : (
        <>
          <Box
            sx={{
              display: 'flex',
              justifyContent: 'space-between',
              mb: 1,
              typography: 'caption',
              color: 'text.secondary',
            }}
          >
            <span>{t('support.who')}</span>
            <span>{t('support.when')}</span>
          </Box>
          <MessageThread
            timesOnDemand
            messages={ticketMessages}
            ownId={user?.id}
            authorOf={({ username }, isOwn) => ({
              name: username,
              role: t(isOwn ? 'support.you' : 'support.tandrivelTeam'),
              ...(isOwn && { email: user?.email ?? '' }),
            })}
          />
        </>
      )}
    </>
  );
};

export const TicketDetailsWrapper = () => {
  const t = useTranslate();
  const navigate = useNavigate();
  const { ticketId = '' } = useParams();
  return (
    <Box sx={{ maxWidth: 960 }}>
      <Box sx={{ mb: 2 }}>
        <TextLink icon={<ArrowBack />} onClick={() => navigate('/customer-support')}>
          {t('support.backToCustomerSupport')}
        </TextLink>
      </Box>
      <SupportChatWrapper key={ticketId} ticketId={ticketId} />
    </Box>
  );
};
