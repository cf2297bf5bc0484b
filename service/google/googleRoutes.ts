import { randomBytes } from 'node:crypto';
import { z } from 'zod';
import type { AccountRow } from '../accounts/accountRecord.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { confirmAddress } from '../accounts/confirmAddress.ts';
import { createAccount } from '../accounts/createAccount.ts';
import { accountOf, accountWithPassword, openAccount } from '../accounts/openAccount.ts';
import { readBody } from '../http/readBody.ts';
import { anyone, type Call, type Route } from '../http/route.ts';
import { needOutside } from '../outside/needOutside.ts';
import { conflict, Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { type GoogleIdentity, googleIdentity } from './googleIdentity.ts';
import { readLinkToken, signLinkToken } from './linkToken.ts';

const longText = z.string().min(1).max(8000);

const accountOfGoogle = ({ db }: Service, { googleId }: GoogleIdentity) =>
  db.one<AccountRow>('SELECT * FROM accounts WHERE google_id = ?', googleId);

const signInAs = async (call: Call, row: AccountRow, { refreshToken }: GoogleIdentity) => {
  const { user, ...tokens } = await openAccount(call, row);
  return { user: { ...user, ...(refreshToken ? { googleRefreshToken: refreshToken } : {}) }, ...tokens };
};

const create = async (call: Call, { email, fullName, googleId }: GoogleIdentity) => {
  const language = call.headers['x-language']?.slice(0, 20) ?? null;
  await createAccount(call.service, { email, fullName: fullName.slice(0, 1000), googleId, language });
  return accountOf(call.service, email)!;
};

export const googleRoutes: Route[] = [
  anyone('GET /auth/google/url', ({ service }) => {
    const { consent, clientId, redirect } = needOutside(service, 'google');
    const query = new URLSearchParams({
      client_id: clientId,
      redirect_uri: redirect,
      response_type: 'code',
      scope: 'openid email profile',
      // Only with both does Google hand out a refresh token each time.
      access_type: 'offline',
      // Its window remembers who was there last, which must not keep anybody from another account.
      prompt: 'select_account consent',
      // The program takes an answer only if it brings this back.
      state: randomBytes(24).toString('base64url'),
    });
    return { authUrl: `${consent}?${query}` };
  }),

  anyone('POST /auth/google/callback', async (call) => {
    const { service, body } = call;
    const who = await googleIdentity(service, readBody(z.object({ code: longText }), body));
    const known = accountOfGoogle(service, who);
    if (known) return signInAs(call, known, who);
    const sameAddress = accountOf(service, who.email);
    if (!sameAddress) return signInAs(call, await create(call, who), who);
    // Google's word is not enough for an account that has an owner: they must know its password.
    if (!sameAddress.password_hash)
      throw conflict('This address belongs to another Google account. Choose a password for it first.');
    return { requiresPassword: true, email: who.email, googleToken: await signLinkToken(service, who) };
  }),

  anyone('POST /auth/google/link', async (call) => {
    const { service, body } = call;
    const schema = z.object({
      email: z.string().max(1000),
      password: z.string().max(1000),
      googleToken: longText,
    });
    const { email, password, googleToken } = readBody(schema, body);
    const who = await readLinkToken(service, googleToken);
    if (email.trim().toLowerCase() !== who.email)
      throw new Problem(401, 'WRONG_CREDENTIALS', 'The e-mail address or the password is wrong.');
    const row = await accountWithPassword(call, who.email, password);
    service.db.transaction(() => {
      if (accountOfGoogle(service, who)) throw conflict('This Google account is linked already.');
      changeAccount(service, row.id, { google_id: who.googleId });
      confirmAddress(service, row.id);
    });
    return signInAs(call, accountOfGoogle(service, who)!, who);
  }),

  anyone('POST /auth/google/silent-login', async (call) => {
    const { googleRefreshToken } = readBody(z.object({ googleRefreshToken: longText }), call.body);
    const who = await googleIdentity(call.service, { refreshToken: googleRefreshToken });
    const row = accountOfGoogle(call.service, who);
    if (!row) throw new Problem(401, 'GOOGLE_REFUSED', 'Please sign in with Google again.');
    return signInAs(call, row, who);
  }),
];
