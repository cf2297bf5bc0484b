import { z } from 'zod';
import { Answer } from '../http/answer.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { forgetLinks } from '../mail/mailLinks.ts';
import { forbidden, invalid, Problem } from '../problem.ts';
import { accountRecord, accountRow } from './accountRecord.ts';
import { accountChange } from './accountSettings.ts';
import { checkPassword } from './checkPassword.ts';
import { deleteAccount } from './deleteAccount.ts';
import { newPassword } from './newPassword.ts';
import { hashPassword } from './passwords.ts';
import { recordChurn } from './recordChurn.ts';
import { saveAccount } from './saveAccount.ts';
import { forgetOldSignIns, revokeSignIns, type SignInRow } from './signIns.ts';

/** The path repeats the caller's own id; anybody else's is refused, whether it exists or not. */
const ownId = ({ params, caller }: SignedInCall): number => {
  if (params.id !== String(caller.accountId)) throw forbidden('This is not your account.');
  return caller.accountId;
};

const accountAnswer = ({ service }: SignedInCall, id: number) => {
  const data = accountRecord(service, accountRow(service, id));
  return new Answer(200, { data, serverTime: data.serverTime });
};

const wrongPassword = () => new Problem(400, 'WRONG_PASSWORD', 'The current password is wrong.');

const passwordChange = z.object({
  currentPassword: z.string().max(1000),
  newPassword,
  confirmPassword: z.string().max(1000),
});

const deletion = z.object({
  email: emailAddress,
  // The program asks those who come from Google for none.
  password: z.string().max(1000).default(''),
  confirmPassword: z.string().max(1000).default(''),
  reason_code: z.string().max(50),
  reason_text: z.string().max(5000).nullish(),
  os_platform: z.string().max(50).nullish(),
  app_version: z.string().max(50).nullish(),
});

export const accountRoutes: Route[] = [
  user('GET /secured/users/:id', (call) => accountAnswer(call, ownId(call))),

  user('PATCH /secured/users/:id', (call) => {
    const id = ownId(call);
    saveAccount(call.service, id, readBody(accountChange, call.body));
    return accountAnswer(call, id);
  }),

  user('PUT /secured/users/:id', (call) => {
    const id = ownId(call);
    const { theme, ...rest } = readBody(
      accountChange.extend({ isSystemTheme: z.boolean().nullish() }),
      call.body,
    );
    const { isSystemTheme, ...change } = rest;
    // A window that follows the system holds the theme it shows, not the choice.
    saveAccount(call.service, id, theme && !isSystemTheme ? { ...change, theme } : change);
    return accountAnswer(call, id);
  }),

  user('PUT /secured/users/change-password', async (call) => {
    const { service, caller, body } = call;
    const { currentPassword, newPassword, confirmPassword } = readBody(passwordChange, body);
    if (newPassword !== confirmPassword) throw invalid('The two passwords differ.');
    const { email, password_hash } = accountRow(service, caller.accountId);
    if (!(await checkPassword(call, email, currentPassword, password_hash))) throw wrongPassword();
    const hash = await hashPassword(newPassword, service.passwordCost);
    return service.db.transaction(() => {
      // Hashing takes its time: the owner may have chosen a new one by mail meanwhile.
      if (accountRow(service, caller.accountId).password_hash !== password_hash) throw wrongPassword();
      service.db.update('accounts', caller.accountId, { password_hash: hash });
      forgetLinks(service, 'reset-password', caller.accountId);
      return { otherSessionsRevoked: revokeSignIns(service, caller.accountId, { except: caller.signInId }) };
    });
  }),

  user('POST /secured/users/delete-own/:id', async (call) => {
    const id = ownId(call);
    const { email, password, confirmPassword, ...reason } = readBody(deletion, call.body);
    const row = accountRow(call.service, id);
    if (email !== row.email) throw invalid('This is not the e-mail address of your account.');
    if (password !== confirmPassword) throw invalid('The two passwords differ.');
    if (!row.google_id && !(await checkPassword(call, email, password, row.password_hash)))
      throw new Problem(400, 'WRONG_PASSWORD', 'The password is wrong.');
    call.service.db.transaction(() => {
      recordChurn(call.service, id, reason);
      deleteAccount(call.service, id, call.caller.signInId);
    });
    return { deleted: true };
  }),

  user('GET /secured/users/:id/credits', (call) => {
    const { ai_credits, ai_speech_credits } = accountRow(call.service, ownId(call));
    return { aiCredits: ai_credits, aiSpeechCredits: ai_speech_credits };
  }),

  user('GET /secured/sessions', ({ service, caller }) => {
    forgetOldSignIns(service, caller.accountId);
    return {
      current: caller.signInId,
      sessions: service.db
        .all<SignInRow>(
          'SELECT * FROM sign_ins WHERE account_id = ? ORDER BY last_used_at DESC, id',
          caller.accountId,
        )
        .map((row) => ({
          id: row.id,
          surface: 'desktop',
          platform: row.platform,
          deviceName: row.device_name,
          appVersion: row.app_version,
          lastUsedAt: row.last_used_at,
          createdAt: row.created_at,
        })),
    };
  }),

  user('DELETE /secured/sessions/:id', ({ service, caller, params }) => ({
    revoked: revokeSignIns(service, caller.accountId, { only: params.id ?? '' }) > 0,
  })),

  user('POST /secured/sessions/revoke-others', ({ service, caller }) => ({
    revoked: revokeSignIns(service, caller.accountId, { except: caller.signInId }),
  })),

  // Asked for by an account that wants news of its snippets by mail, which this server doesn't send.
  user('POST /secured/watch-resources-email', () => ({})),
];
