import type { UserAccount } from '#renderer/foundation/account.ts';
import { apiClient, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import type { Id } from '#shared/records.ts';

export interface SentTicket {
  id: Id;
}

/** Throws unless the service says under which number support finds it. */
export const sendTicket = async (
  { id, email, fullName }: UserAccount,
  title: string,
  message: string,
): Promise<SentTicket> => {
  const ticket = { email, user: fullName, user_id: id, title, type: 'diagnostics', message };
  // The dialog itself says what went wrong.
  const reply = await apiClient.post<Wrapped<SentTicket | undefined>>('/secured/tickets', ticket, {
    bookkeeping: true,
  });
  const sent = reply.data?.data;
  if (!sent?.id) throw new Error('The ticket has no number');
  return sent;
};

/** What the service says about a failure; empty when it says nothing. */
export const refusalText = (failure: unknown): string => {
  const { message } = (asFailure(failure).response?.data ?? {}) as { message?: unknown };
  const inner = (message as { message?: unknown } | null | undefined)?.message;
  return [message, inner].find((text): text is string => typeof text === 'string') ?? '';
};
