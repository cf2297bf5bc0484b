/** Every mail that was to leave, for administrators. */
import { bare, pageOf } from '../http/answer.ts';
import { listRows } from '../http/listRows.ts';
import { pathId } from '../http/queryValues.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { admin, type Route } from '../http/route.ts';
import { noteIfPossible } from '../noteIfPossible.ts';
import { notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';

interface MailLogRow {
  id: number;
  recipient: string;
  type: string;
  subject: string;
  status: 'sent' | 'failed';
  ses_message_id: string | null;
  error: string | null;
  created_at: string;
  updated_at: string;
}

export interface LoggedMail {
  to: string;
  type: string;
  subject: string;
  /** The text without what only the recipient may know; or the entry of a mail with the same text. */
  body: string | MailEntry;
}

export interface MailEntry {
  id: number;
  sent(messageId: string): void;
  failed(error: unknown): void;
}

const ERROR_LENGTH = 500;
const ON_ITS_WAY = 'It has not left yet.';

/** Nobody wants twenty mails of a kind, however many people invite them, how often, or at once. */
const REST_MS = 3_600_000;

export const wasJustMailed = ({ db, now }: Service, to: string, type: string, times = 1): boolean =>
  db.value<number>(
    `SELECT count(*) FROM mail_log
      WHERE recipient = ? AND type = ? AND created_at > ? AND (status = 'sent' OR error = ?)`,
    to,
    type,
    timeText(now() - REST_MS),
    ON_ITS_WAY,
  ) >= times;

/** Until its outcome is known a mail counts as not sent: a service that stops halfway leaves a true list. */
export const logMail = (service: Service, { to, type, subject, body }: LoggedMail): MailEntry => {
  const now = () => timeText(service.now());
  let id = 0;
  noteIfPossible(service, () => {
    id = service.db.insert('mail_log', {
      recipient: to,
      type,
      subject,
      status: 'failed',
      error: ON_ITS_WAY,
      ...(typeof body === 'string' ? { body } : { body_in: body.id || null }),
      created_at: now(),
      updated_at: now(),
    });
  });
  const note = (changes: Pick<MailLogRow, 'status' | 'error'> & { ses_message_id?: string }) =>
    noteIfPossible(service, () => service.db.update('mail_log', id, { ...changes, updated_at: now() }));
  return {
    id,
    sent: (messageId) => note({ status: 'sent', error: null, ses_message_id: messageId }),
    failed: (error) =>
      note({
        status: 'failed',
        error: (error instanceof Error ? error.message : String(error)).slice(0, ERROR_LENGTH),
      }),
  };
};

const COLUMNS = 'id, recipient, type, subject, status, ses_message_id, error, created_at, updated_at';

export const mailLogRoutes: Route[] = [
  admin('GET /secured/admin/email-logs', ({ service, query }) =>
    pageOf(
      listRows<MailLogRow>(
        service.db,
        {
          columns: COLUMNS,
          from: 'mail_log',
          id: 'id',
          where: [],
          search: ['recipient'],
          orderBy: {
            created_at: 'created_at',
            recipient: 'recipient',
            type: 'type',
            subject: 'fold(subject)',
            status: 'status',
            ses_message_id: 'ses_message_id',
            error: 'error',
          },
        },
        query,
      ),
      (row) => ({ ...row, ...recordTimes(row) }),
    ),
  ),
  admin('GET /secured/admin/email-logs/:id', ({ service, params }) => {
    const row = service.db.one<{ id: number; body: string | null }>(
      `SELECT m.id, coalesce(m.body, first.body) AS body
       FROM mail_log m LEFT JOIN mail_log first ON first.id = m.body_in WHERE m.id = ?`,
      pathId(params.id),
    );
    if (!row) throw notFound('This mail is no longer in the log.');
    return bare(row);
  }),
];
