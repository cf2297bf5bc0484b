import { createHash, randomBytes, randomUUID } from 'node:crypto';
import type { Call, Caller } from '../http/route.ts';
import { noteIfPossible } from '../noteIfPossible.ts';
import { Problem } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { signAccessToken } from './accessTokens.ts';

const REFRESH_LIFE_MS = 60 * 24 * 3_600_000;
/** Each use is noted, but not with a write for every request. */
const NOTE_USE_EVERY_MS = 5 * 60_000;

export interface SignInRow {
  id: string;
  account_id: number;
  device_name: string | null;
  platform: string | null;
  app_version: string | null;
  created_at: string;
  last_used_at: string;
}

export interface Tokens {
  accessToken: string;
  refresh_token: string;
}

const hashToken = (token: string) => createHash('sha256').update(token).digest('base64');

const decoded = (text: string | undefined) => {
  try {
    return text ? decodeURIComponent(text).slice(0, 200) : null;
  } catch {
    return null;
  }
};

const deviceOf = (headers: Call['headers']) => ({
  id: headers['x-device-id']?.slice(0, 200) || null,
  name: decoded(headers['x-device-name']),
  platform: headers['x-platform']?.slice(0, 50) || null,
  version: headers['x-app-version']?.slice(0, 50) || null,
  layout: headers['x-keyboard-layout']?.slice(0, 100) || null,
});

/** Those whose refresh token has run out: nobody can use them any more. */
export const forgetOldSignIns = ({ db, now }: Service, accountId: number): void => {
  db.change(
    'DELETE FROM sign_ins WHERE account_id = ? AND last_used_at <= ?',
    accountId,
    timeText(now() - REFRESH_LIFE_MS),
  );
};

/** A new sign-in takes the place of the same device's earlier one. */
export const startSignIn = async ({ service, headers }: Call, accountId: number): Promise<Tokens> => {
  const { db, events } = service;
  const device = deviceOf(headers);
  const signInId = randomUUID();
  const refreshToken = randomBytes(32).toString('base64url');
  const now = timeText(service.now());
  db.transaction(() => {
    forgetOldSignIns(service, accountId);
    if (device.id) {
      for (const { id } of db.all<{ id: string }>(
        'DELETE FROM sign_ins WHERE account_id = ? AND device_id = ? RETURNING id',
        accountId,
        device.id,
      ))
        db.afterCommit(() => events.close(id));
    }
    db.insert('sign_ins', {
      id: signInId,
      account_id: accountId,
      refresh_hash: hashToken(refreshToken),
      device_id: device.id,
      device_name: device.name,
      platform: device.platform,
      app_version: device.version,
      created_at: now,
      last_used_at: now,
    });
    db.update('accounts', accountId, { last_login: now });
    noteProgram(service, accountId, device);
  });
  return {
    accessToken: await signAccessToken(service, { accountId, signInId }),
    refresh_token: refreshToken,
  };
};

const noteProgram = ({ db }: Service, accountId: number, device: ReturnType<typeof deviceOf>) =>
  db.change(
    `UPDATE accounts SET last_seen_platform = coalesce(?, last_seen_platform),
      last_seen_app_version = coalesce(?, last_seen_app_version),
      last_seen_keyboard_layout = coalesce(?, last_seen_keyboard_layout) WHERE id = ?`,
    device.platform,
    device.version,
    device.layout,
    accountId,
  );

/** The refresh token stays the same: windows refresh side by side with the one they share. */
export const refreshTokens = async (service: Service, refreshToken: string): Promise<Tokens> => {
  const now = service.now();
  const signIn = service.db.one<SignInRow>(
    `SELECT * FROM sign_ins WHERE refresh_hash = ? AND last_used_at > ?
      AND account_id IN (SELECT id FROM accounts WHERE suspended_at IS NULL AND banned_at IS NULL)`,
    hashToken(refreshToken),
    timeText(now - REFRESH_LIFE_MS),
  );
  if (!signIn) throw new Problem(401, 'REFRESH_REFUSED', 'Your session has ended. Please sign in again.');
  // Never back: a computer that starts in the year 2000 would else sign its user out once it knows the time.
  noteIfPossible(service, () =>
    service.db.change(
      'UPDATE sign_ins SET last_used_at = max(last_used_at, ?) WHERE id = ?',
      timeText(now),
      signIn.id,
    ),
  );
  const accessToken = await signAccessToken(service, { accountId: signIn.account_id, signInId: signIn.id });
  return { accessToken, refresh_token: refreshToken };
};

/** Refuses a caller whose sign-in has ended or whose account is closed; notes the use of the others. */
export const checkSignIn = ({ service, headers }: Call, { accountId, signInId }: Caller): void => {
  const { db } = service;
  const standing = db.one<{
    last_used_at: string | null;
    suspended_at: string | null;
    banned_at: string | null;
  }>(
    `SELECT last_used_at, suspended_at, banned_at FROM accounts
      LEFT JOIN sign_ins ON sign_ins.account_id = accounts.id AND sign_ins.id = ? WHERE accounts.id = ?`,
    signInId,
    accountId,
  );
  if (standing?.banned_at) throw new Problem(401, 'AUTH_ACCOUNT_BANNED', 'This account is banned.');
  if (!standing?.last_used_at || standing.suspended_at)
    throw new Problem(401, 'AUTH_SESSION_INVALIDATED', 'Your session has ended. Please sign in again.');

  const now = service.now();
  if (now - Date.parse(standing.last_used_at) < NOTE_USE_EVERY_MS) return;
  const device = deviceOf(headers);
  noteIfPossible(service, () => {
    db.change(
      `UPDATE sign_ins SET last_used_at = ?, platform = coalesce(?, platform),
        app_version = coalesce(?, app_version) WHERE id = ?`,
      timeText(now),
      device.platform,
      device.version,
      signInId,
    );
    noteProgram(service, accountId, device);
  });
};

/** Ends sign-ins of an account from outside: their programs are told, then cut off. */
export const revokeSignIns = (
  { db, events }: Service,
  accountId: number,
  which: { only: string } | { except: string } | 'all',
): number => {
  const only = which !== 'all' && 'only' in which ? which.only : null;
  const except = which !== 'all' && 'except' in which ? which.except : '';
  const ended = db.all<{ id: string }>(
    'DELETE FROM sign_ins WHERE account_id = ? AND id = coalesce(?, id) AND id <> ? RETURNING id',
    accountId,
    only,
    except,
  );
  db.afterCommit(() => {
    for (const { id } of ended) {
      events.toSignIn(id, 'session_revoked');
      events.close(id);
    }
  });
  return ended.length;
};
