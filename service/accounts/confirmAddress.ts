import type { Caller } from '../http/route.ts';
import { Problem } from '../problem.ts';
import type { Service } from '../service.ts';
import { accountRow } from './accountRecord.ts';

/** Whoever opened the link in a mail reads that address, and administrators may vouch for it. */
export const confirmAddress = ({ db, events }: Service, accountId: number): void => {
  const changed = db.change(
    `UPDATE accounts SET is_active = 1, credits_due = 0,
        ai_credits = ai_credits + credits_due, ai_speech_credits = ai_speech_credits + credits_due
      WHERE id = ? AND is_active = 0`,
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
export const countsAtOnce = ({ outside }: Service): boolean => !outside.isWritten('mail');

export const isConfirmed = (service: Service, accountId: number): boolean =>
  countsAtOnce(service) || Boolean(accountRow(service, accountId).is_active);

/** Mails to others go out in the name of an address that is known to be the sender's. */
export const requireConfirmed = (service: Service, { accountId }: Caller): void => {
  if (!isConfirmed(service, accountId))
    throw new Problem(403, 'EMAIL_NOT_CONFIRMED', 'Please confirm your e-mail address first.');
};
