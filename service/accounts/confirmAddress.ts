import type { Caller } from '../http/route.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { accountRow } from './accountRecord.ts';

/** Half of what every account starts with; the rest comes with the click in the mail. */
export const CREDITS_AT_ONCE = 50;

/** Whoever opened the link in a mail reads that address. */
export const confirmAddress = ({ db, events }: Service, accountId: number): void => {
  const changed = db.change(
    `UPDATE accounts SET is_active = 1, ai_credits = ai_credits + ?, ai_speech_credits = ai_speech_credits + ?
      WHERE id = ? AND is_active = 0`,
    CREDITS_AT_ONCE,
    CREDITS_AT_ONCE,
    accountId,
  );
  if (!changed) return;
  db.afterCommit(() => {
    events.toAccounts([accountId], 'email_confirmed');
    // Invitations to an address show only once it is confirmed.
    events.toAccounts([accountId], 'invitation_sent');
  });
};

/** Without mail nobody can confirm anything, and every address counts. */
export const isConfirmed = (service: Service, accountId: number): boolean =>
  !service.outside.find('mail') || Boolean(accountRow(service, accountId).is_active);

/** Mails to others go out in the name of an address that is known to be the sender's. */
export const requireConfirmed = (service: Service, { accountId }: Caller): void => {
  if (!isConfirmed(service, accountId))
    throw new Problem(403, 'EMAIL_NOT_CONFIRMED', 'Please confirm your e-mail address first.');
};
