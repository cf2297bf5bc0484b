/** The last steps of every sign-in, whichever way it began. */
import type { Call } from '../http/route.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { type AccountRow, accountRecord, accountRow } from './accountRecord.ts';
import { checkPassword } from './checkPassword.ts';
import { startSignIn } from './signIns.ts';

export const accountOf = ({ db }: Service, email: string): AccountRow | undefined =>
  db.one<AccountRow>('SELECT * FROM accounts WHERE email = ?', email);

export const accountWithPassword = async (
  call: Pick<Call, 'service' | 'client'>,
  email: string,
  password: string,
): Promise<AccountRow> => {
  const { service } = call;
  const hash = accountOf(service, email)?.password_hash;
  const matches = await checkPassword(call, email, password, hash);
  // The check takes its time: the password may have been changed, or the account closed.
  const row = accountOf(service, email);
  if (!matches || !row || row.password_hash !== hash)
    throw new Problem(401, 'WRONG_CREDENTIALS', 'The e-mail address or the password is wrong.');
  return row;
};

/** Signs in to an account whose owner has proved to be just that; closed ones stay closed. */
export const openAccount = async (call: Call, row: AccountRow) => {
  const { service } = call;
  if (row.banned_at) throw new Problem(403, 'ACCOUNT_BANNED', 'This account is banned.');
  if (row.suspended_at) throw new Problem(403, 'FORBIDDEN', 'This account is suspended.');
  // Whom a company has made an account for is known to it, and may begin at once.
  const isVouchedFor = row.is_active || row.created_from_company_id !== null;
  if (!isVouchedFor && service.outside.find('mail')?.mustActivate)
    throw new Problem(
      403,
      'ACCOUNT_NOT_ACTIVATED',
      'Please confirm your e-mail address: open the link in the mail that we sent you.',
      { userId: row.id },
    );
  const tokens = await startSignIn(call, row.id);
  return { user: accountRecord(service, accountRow(service, row.id)), ...tokens };
};
