import { z } from 'zod';
import { Answer, created } from '../http/answer.ts';
import { identifyLeaving } from '../http/identify.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { anyone, type Call, type Route, user } from '../http/route.ts';
import { sendConfirmation, sendPasswordReset } from '../mail/accountMails.ts';
import { requireMailServer } from '../mail/sendMail.ts';
import { invalid } from '../problem.ts';
import { type AccountRow, accountRow } from './accountRecord.ts';
import { countsAtOnce } from './confirmAddress.ts';
import { createAccount } from './createAccount.ts';
import { newPassword } from './newPassword.ts';
import { accountOf, accountWithPassword, openAccount } from './openAccount.ts';
import { personName } from './personName.ts';
import { refreshTokens } from './signIns.ts';

const signUp = z.object({
  email: emailAddress,
  password: newPassword,
  confirmPassword: z.string().optional(),
  fullName: personName,
  acceptedPrivacyPolicy: z.literal(true, { error: 'Please accept the privacy policy.' }),
});

const credentials = z.object({
  // An address that was never valid is simply unknown here.
  email: z.string({ error: 'Enter your e-mail address.' }).max(1000).trim().toLowerCase(),
  password: z.string({ error: 'Enter a password.' }).max(1000),
});

const confirmAgain = async (call: Call, row: AccountRow): Promise<'sent' | (string & {})> => {
  if (row.is_active) return 'Your e-mail address needs no confirmation.';
  if (!call.service.outside.find('mail')) return 'This server sends no mail.';
  return (await sendConfirmation(call, row)) ? 'sent' : 'The last mail left less than a minute ago.';
};

export const signInRoutes: Route[] = [
  anyone('POST /users', async (call) => {
    const { service, body, headers } = call;
    const { email, password, confirmPassword, fullName } = readBody(signUp, body);
    if (confirmPassword !== password) throw invalid('The two passwords differ.');
    const language = headers['x-language']?.slice(0, 20) ?? null;
    const isActive = countsAtOnce(service);
    const id = await createAccount(service, { email, password, fullName, language, isActive });
    // The account stands either way, and the program offers to send the mail again.
    if (!isActive) sendConfirmation(call, { id, email }).catch(() => {});
    return created({ id, email, isActive });
  }),

  /** So that the screens promise only what works here. */
  anyone('GET /auth/offers', ({ service: { outside, db } }) => ({
    google: Boolean(outside.find('google')),
    mail: Boolean(outside.find('mail')),
    ai: Boolean(outside.find('ai')),
    // The program's own service has no administrators, who could answer a ticket.
    support: Boolean(
      db.value("SELECT count(*) FROM accounts WHERE roles LIKE '%ROLE_ADMIN%' AND suspended_at IS NULL"),
    ),
  })),

  anyone('POST /auth', async (call) => {
    const { email, password } = readBody(credentials, call.body);
    return openAccount(call, await accountWithPassword(call, email, password));
  }),

  anyone('POST /token/refresh', ({ service, body }) =>
    refreshTokens(service, readBody(z.object({ refreshToken: z.string().max(1000) }), body).refreshToken),
  ),

  anyone('POST /secured/logout', async (call) => {
    const { accountId, signInId } = await identifyLeaving(call);
    call.service.db.change('DELETE FROM sign_ins WHERE id = ? AND account_id = ?', signInId, accountId);
    call.service.events.close(signInId);
    return {};
  }),

  anyone('POST /users/forgot-password', async (call) => {
    const { service, body } = call;
    const { email } = readBody(z.object({ email: emailAddress }), body);
    await requireMailServer(service);
    // The answer, and the time it takes, tell nobody who has an account.
    const row = accountOf(service, email);
    if (row) sendPasswordReset(call, row).catch(() => {});
    return {};
  }),

  anyone('POST /users/resend-activate-account', async (call) => {
    const { id } = readBody(z.object({ id: z.coerce.number().int() }), call.body);
    const row = call.service.db.one<AccountRow>('SELECT * FROM accounts WHERE id = ?', id);
    return { sent: Boolean(row) && (await confirmAgain(call, row!)) === 'sent' };
  }),

  user('POST /secured/users/resend-activate-account', async (call) => {
    const outcome = await confirmAgain(call, accountRow(call.service, call.caller.accountId));
    return outcome === 'sent' ? { sent: true } : new Answer(200, { data: { sent: false }, message: outcome });
  }),
];
