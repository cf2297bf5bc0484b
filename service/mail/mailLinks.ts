import { createHash, randomBytes } from 'node:crypto';
import type { Call } from '../http/route.ts';
import type { Service } from '../service.ts';

const HOUR_MS = 3_600_000;

/** What a link may do, and for how long. The names stand in its address. */
const LIFE_MS = {
  activate: 7 * 24 * HOUR_MS,
  'reset-password': HOUR_MS,
  invitation: 30 * 24 * HOUR_MS,
};
export type LinkPurpose = keyof typeof LIFE_MS;

interface MailLink {
  address: string;
  /** Forgets the link, for a mail that never left. */
  withdraw(): void;
}
interface Target {
  accountId?: number;
  invitationId?: number;
}
interface LinkRow {
  token_hash: string;
  account_id: number | null;
  invitation_id: number | null;
}

/** Anybody can ask for such a mail, and nobody wants twenty. */
const REST_MS = 60_000;

/** Whoever reads the database must not be able to open the links. */
const hashOf = (token: string) => createHash('sha256').update(token).digest('base64');

/** The address for a mail. The server answers only to names of its own, so the caller's is one of them. */
export const createLink = (
  { service, headers }: Pick<Call, 'service' | 'headers'>,
  purpose: LinkPurpose,
  { accountId, invitationId }: Target,
): MailLink => {
  const { db, now } = service;
  const token = randomBytes(32).toString('base64url');
  for (const [old, life] of Object.entries(LIFE_MS))
    db.change('DELETE FROM mail_links WHERE purpose = ? AND created_at <= ?', old, now() - life);
  db.change(
    'INSERT INTO mail_links (token_hash, purpose, account_id, invitation_id, created_at) VALUES (?, ?, ?, ?, ?)',
    hashOf(token),
    purpose,
    accountId ?? null,
    invitationId ?? null,
    now(),
  );
  return {
    address: `${service.publicUrl ?? `http://${headers.host}`}/api/v1/account/${purpose}/${token}`,
    withdraw: () => db.change('DELETE FROM mail_links WHERE token_hash = ?', hashOf(token)),
  };
};

export const findLink = (
  { db, now }: Service,
  purpose: LinkPurpose,
  token: string | undefined,
): LinkRow | undefined =>
  db.one<LinkRow>(
    'SELECT * FROM mail_links WHERE token_hash = ? AND purpose = ? AND created_at > ?',
    hashOf(token ?? ''),
    purpose,
    now() - LIFE_MS[purpose],
  );

/** Also the account's other links of this kind: none of them is needed any more. */
export const forgetLinks = ({ db }: Service, purpose: LinkPurpose, accountId: number): void => {
  db.change('DELETE FROM mail_links WHERE purpose = ? AND account_id = ?', purpose, accountId);
};

/** Whether the account was sent such a link within the last minute. */
export const justSent = ({ db, now }: Service, purpose: LinkPurpose, accountId: number): boolean =>
  db.value<number>(
    'SELECT count(*) FROM mail_links WHERE purpose = ? AND account_id = ? AND created_at > ?',
    purpose,
    accountId,
    now() - REST_MS,
  ) > 0;
