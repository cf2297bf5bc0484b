import type { Id } from '#shared/records.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextIn } from '#shared/translationTable.ts';

export const TICKET_TYPES = [
  'issue',
  'featureRequest',
  'refund',
  'other',
  'companyMeeting',
  'diagnostics',
] as const;
export type TicketType = (typeof TICKET_TYPES)[number];
export type TicketStatus = 'active' | 'completed';

export interface TicketMessage {
  id?: Id;
  user_id: Id | null;
  username?: string | null;
  /** HTML from somebody else: `MessageText` shows it. */
  message: string;
  createdAt: string;
}

export interface Ticket {
  id: Id;
  title: string;
  type: string;
  status: TicketStatus;
  /** Support has answered, and the user has not seen it. */
  unread: boolean;
  user_id: Id;
  user: string;
  email: string;
  createdAt: string;
  /** Comes only with a single ticket, the oldest message first. */
  ticketMessages?: TicketMessage[];
}

const capitalised = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

const readable = (type: string): string =>
  type
    .replace(/[_-]/g, ' ')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .split(' ')
    .filter(Boolean)
    .map(capitalised)
    .join(' ');

/** Types come from the service, and older ones are written in many ways. */
export const ticketTypeLabel = (
  type: string | null | undefined,
  t: Translate,
  group: 'support' | 'adminDashboard.customerSupport' = 'support',
): string => {
  if (!type) return '';
  const bare = String(type).replace(/\s/g, '').toLowerCase();
  const known = TICKET_TYPES.find((name) => name.toLowerCase() === bare);
  return known ? t(`${group}.${known satisfies TextIn<'support'>}`) : readable(String(type));
};

/** Above the chat a type stands as it came, but for the known ones. */
export const chatTypeLabel = (type: string, t: Translate): string =>
  (TICKET_TYPES as readonly string[]).includes(type) ? ticketTypeLabel(type, t) : capitalised(type);
