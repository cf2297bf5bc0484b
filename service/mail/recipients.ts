/** Whom a mail to many goes to. */
import { z } from 'zod';
import { oneOf } from '../http/listRows.ts';
import { invalid } from '../problem.ts';
import type { Service } from '../service.ts';

export const recipients = z.object({
  sendToAllUsers: z.boolean(),
  selectedUsersEmails: z.array(z.string().max(320)).max(100_000).default([]),
});

/** Only who wants mail, and has confirmed the address; of the others the sender hears how many there are, and why. */
export const recipientsOf = (
  { db }: Service,
  { sendToAllUsers, selectedUsersEmails }: z.output<typeof recipients>,
) => {
  if (!sendToAllUsers && !selectedUsersEmails.length) throw invalid('Choose who should get this e-mail.');
  const [chosen, ...values] = sendToAllUsers ? ['true'] : oneOf('email', selectedUsersEmails);
  const accounts = db.all<{ email: string; is_active: number; wants_mail: number }>(
    `SELECT email, is_active, json_extract(settings, '$.emailSubscribe') AS wants_mail FROM accounts
      WHERE suspended_at IS NULL AND banned_at IS NULL AND ${chosen} ORDER BY id`,
    ...values,
  );
  const willing = accounts.filter(({ wants_mail }) => wants_mail);
  const addresses = willing.filter(({ is_active }) => is_active).map(({ email }) => email);
  return {
    addresses,
    leftOut: { noMail: accounts.length - willing.length, unconfirmed: willing.length - addresses.length },
  };
};
