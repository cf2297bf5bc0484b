/** The calls about mail templates. */
import { apiClient, type Changes, type Query, type Wrapped } from '#renderer/foundation/apiClient.ts';
import { reportLatest } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { Id } from '#shared/records.ts';
import type { AdminListQuery } from './adminRecords.ts';

const EMAILS = '/secured/emails';

export interface EmailTemplate {
  id: Id;
  name: string;
  /** HTML. */
  value: string;
  createdAt: string;
  updatedAt?: string;
}
export type EmailBody = Pick<EmailTemplate, 'name' | 'value'> & { secretKey: string };
export interface EmailSendRequest extends EmailTemplate {
  sendToAllUsers: boolean;
  selectedUsersEmails: string[];
  secretKey: string;
  expectedUpdatedAt?: string;
}

export const getEmailsData = reportLatest(
  serverAction('GET_EMAILS', (query: AdminListQuery) =>
    apiClient.get<Wrapped<EmailTemplate[]>>(EMAILS, query as Query),
  ),
);
export const getAEmail = serverAction('GET_SINGLE_EMAIL', (id: Id) =>
  apiClient.get<Wrapped<EmailTemplate>>(`${EMAILS}/${id}`),
);
export const addEmail = serverAction('POST_EMAIL', (template: EmailBody) =>
  apiClient.post<Wrapped<EmailTemplate>>(EMAILS, template),
);
export const editEmail = serverAction('PATCH_EMAIL', (id: Id, template: Changes<EmailBody>) =>
  apiClient.patch<Wrapped<EmailTemplate>>(`${EMAILS}/${id}`, template),
);
export const deleteEmail = serverAction('DELETE_EMAIL', (id: Id) =>
  apiClient.deleteMethod(`${EMAILS}/${id}`),
);
/** Whom a mail to many went to. Older services don't say who was left out. */
export interface Recipients {
  total: number;
  leftOut?: { noMail: number; unconfirmed: number };
}

export const sendEmail = serverAction(
  'POST_SEND_EMAIL',
  (request: EmailSendRequest) =>
    apiClient.post<Wrapped<{ sent: number } & Recipients>>(`${EMAILS}/${request.id}`, request),
  { loading: 'sendEmailLoader' },
);
