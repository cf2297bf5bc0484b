import { accountRow } from '../accounts/accountRecord.ts';
import { forbidden } from '../problem.ts';
import type { Service } from '../service.ts';

/** Administrators can keep an account from everything that AI does, dictation too. */
export const refuseBanned = (service: Service, accountId: number): void => {
  const { openai_ban_until: bannedUntil } = accountRow(service, accountId);
  if (bannedUntil && Date.parse(bannedUntil) > service.now())
    throw forbidden('AI is switched off for this account at the moment.');
};
