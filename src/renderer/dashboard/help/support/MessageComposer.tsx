import Box from '@mui/material/Box';
import { type FormEvent, useRef, useState } from 'react';
import { postTicketMessage } from '#renderer/dashboard/data/ticketsService.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useSendOnce } from '#renderer/ui/form/useSendOnce.ts';
import type { Id } from '#shared/records.ts';
import { CompletedTicket } from './CompletedTicket.tsx';
import { MessageField } from './MessageField.tsx';
import { messageFault } from './messageRules.ts';

interface Props {
  /** The ticket that the address names, not the one that the store happens to hold. */
  ticketId: Id;
  /** Nobody can write here any more. */
  completed?: boolean;
  /** Brings the message into the chat. */
  onSent(): Promise<unknown>;
}

/** Writes into one ticket. A text that could not be sent stays, also when the ticket is completed meanwhile. */
export const MessageComposer = ({ ticketId, completed = false, onSent }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [message, setMessage] = useState('');
  const [tried, setTried] = useState(false);
  const [sending, setSending] = useState(false);
  const isSending = useRef(false);
  const sendOnce = useSendOnce();
  const guard = useLeaveGuard(message !== '' && !completed, { saveLabel: t('support.sendMessage') });

  const send = async (event: FormEvent) => {
    event.preventDefault();
    setTried(true);
    if (isSending.current || messageFault(message) || userId === undefined) return false;
    isSending.current = true;
    setSending(true);
    const body = { user_id: userId, message, ticket_id: ticketId };
    const isSent = Boolean(await sendOnce(body, (key) => dispatch(postTicketMessage(body, key))));
    if (isSent) {
      // Whoever has gone on writing keeps the new words.
      setMessage((now) => (now === message ? '' : now));
      setTried(false);
      await onSent();
    }
    isSending.current = false;
    setSending(false);
    return isSent;
  };

  if (completed) return <CompletedTicket draft={message} />;
  return (
    <Box
      component="form"
      noValidate
      {...guard.form(send)}
      sx={{
        display: 'flex',
        alignItems: 'flex-end',
        gap: 1.5,
        '& > div': { flex: 1, minWidth: 0 },
      }}
    >
      <MessageField message={message} onMessage={setMessage} tellsFaults={tried} />
      <AppButton type="submit" className="main-btn-primary" busy={sending}>
        {t('support.sendMessage')}
      </AppButton>
    </Box>
  );
};
