import { useRef } from 'react';
import { createTicket, type NewTicket, postTicketMessage } from '#renderer/dashboard/data/ticketsService.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useSendOnce } from '#renderer/ui/form/useSendOnce.ts';
import type { Id } from '#shared/records.ts';
import { htmlSanitizer } from './htmlSanitizer.ts';

/**
 * Files a ticket and then its first message. When only the message fails, the next try sends it into the ticket that
 * is there. Answers the ticket's id, and whether its message is in it.
 */
export const useFileTicket = () => {
  const dispatch = useAppDispatch();
  const filed = useRef<Id | undefined>(undefined);
  const fileOnce = useSendOnce();
  const sendOnce = useSendOnce();

  return async (ticket: NewTicket): Promise<{ id?: Id; complete: boolean }> => {
    filed.current ??= (await fileOnce(ticket, (key) => dispatch(createTicket(ticket, key))))?.data.data.id;
    const id = filed.current;
    if (id === undefined) return { complete: false };
    const message = {
      user_id: ticket.user_id,
      message: htmlSanitizer.sanitize(ticket.message),
      ticket_id: id,
    };
    const sent = await sendOnce(message, (key) => dispatch(postTicketMessage(message, key)));
    if (sent) filed.current = undefined;
    return { id, complete: Boolean(sent) };
  };
};
