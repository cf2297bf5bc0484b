/** Whom a mail to many goes to. */
import { z } from 'zod';
import { oneOf } from '../http/listRows.ts';
import { invalid } from '../problem.ts';
import type { Service } from '../service.ts';

export const recipients = z.object({
  sendToAllUsers: z.boolean(),
  selectedUsersEmails: z.array(z.string().max(320)).max(100_000).default([]),
});

/** Only who still has an account, and has not unsubscribed. */
export const recipientsOf = (
  { db }: Service,
  { sendToAllUsers, selectedUsersEmails }: z.output<typeof recipients>,
): string[] => {
  if (!sendToAllUsers && !selectedUsersEmails.length) throw invalid('Choose who should get this e-mail.');
  const [chosen, ...values] = sendToAllUsers ? ['true'] : oneOf('email', selectedUsersEmails);
  return db
    .all<{ email: string }>(
      `SELECT email FROM accounts WHERE is_active AND suspended_at IS NULL AND banned_at IS NULL
       AND json_extract(settings, '$.emailSubscribe') AND ${chosen} ORDER BY id`,
      ...values,
    )
    .map(({ email }) => email);
};
