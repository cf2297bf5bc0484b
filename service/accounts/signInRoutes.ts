import { z } from 'zod';
import { Answer, created } from '../http/answer.ts';
import { identifyLeaving } from '../http/identify.ts';
import { emailAddress, readBody, textBetween } from '../http/readBody.ts';
import { anyone, type Route, user } from '../http/route.ts';
import { invalid, notConfigured, Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { type AccountRow, accountRecord, accountRow } from './accountRecord.ts';
import { checkPassword } from './checkPassword.ts';
import { createAccount } from './createAccount.ts';
import { newPassword } from './newPassword.ts';
import { refreshTokens, startSignIn } from './signIns.ts';

const signUp = z.object({
  email: emailAddress,
  password: newPassword,
  confirmPassword: z.string().optional(),
  fullName: textBetween('The full name', 3, 1000),
  acceptedPrivacyPolicy: z.literal(true, { error: 'Please accept the privacy policy.' }),
});

const credentials = z.object({
  // An address that was never valid is simply unknown here.
  email: z.string({ error: 'Enter your e-mail address.' }).max(1000).trim().toLowerCase(),
  password: z.string({ error: 'Enter your password.' }).max(1000),
});

const accountOf = ({ db }: Service, email: string) =>
  db.one<AccountRow>('SELECT * FROM accounts WHERE email = ?', email);

export const signInRoutes: Route[] = [
  anyone('POST /users', async ({ service, body, headers }) => {
    const { email, password, confirmPassword, fullName } = readBody(signUp, body);
    if (confirmPassword !== password) throw invalid('The two passwords differ.');
    const language = headers['x-language']?.slice(0, 20) ?? null;
    const id = await createAccount(service, { email, password, fullName, language });
    return created({ id, email, isActive: true });
  }),

  anyone('POST /auth', async (call) => {
    const { service, body } = call;
    const { email, password } = readBody(credentials, body);
    const hash = accountOf(service, email)?.password_hash;
    const matches = await checkPassword(service, email, password, hash);
    // The check takes its time: the password may have been changed, or the account closed.
    const row = accountOf(service, email);
    if (!matches || !row || row.password_hash !== hash)
      throw new Problem(401, 'WRONG_CREDENTIALS', 'The e-mail address or the password is wrong.');
    if (row.banned_at) throw new Problem(403, 'ACCOUNT_BANNED', 'This account is banned.');
    if (row.suspended_at) throw new Problem(403, 'FORBIDDEN', 'This account is suspended.');
    const tokens = await startSignIn(call, row.id);
    return { user: accountRecord(service, accountRow(service, row.id)), ...tokens };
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

  ...[
    'GET /auth/google/url',
    'POST /auth/google/callback',
    'POST /auth/google/link',
    'POST /auth/google/silent-login',
  ].map((address) =>
    anyone(address, () => {
      throw notConfigured('Signing in with Google is not set up on this server.');
    }),
  ),

  anyone('POST /users/forgot-password', ({ body }) => {
    readBody(z.object({ email: emailAddress }), body);
    throw notConfigured('This server sends no mail, so it cannot reset a password.');
  }),

  // Accounts are active from the start here: there is no activation mail to send again.
  anyone('POST /users/resend-activate-account', () => ({ sent: false })),
  user(
    'POST /secured/users/resend-activate-account',
    () => new Answer(200, { data: { sent: false }, message: 'Your e-mail address needs no confirmation.' }),
  ),
];
