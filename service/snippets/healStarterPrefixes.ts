import { z } from 'zod';
import { accountRow, triggersStateOf } from '../accounts/accountRecord.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { mergedTriggersState } from '../accounts/saveAccount.ts';
import { readBody } from '../http/readBody.ts';
import type { Service } from '../service.ts';
import { announceChange } from './snippetStore.ts';

const advice = z.object({
  newPrefix: z.enum(['', ';', ',', '=']),
  keepPrefixes: z.array(z.string().max(8)).max(50).default([]),
});

/** Gives the starter snippets a prefix that this keyboard can type, unless their owner has made them their own. */
export const healStarterPrefixes = (service: Service, accountId: number, body: unknown) => {
  const { newPrefix, keepPrefixes } = readBody(advice, body);
  const prefix = newPrefix || null;
  return service.db.transaction(() => {
    const stamp = service.stamp();
    const healed = service.db.change(
      `UPDATE snippets SET prefix = ?, stamp = ?, updated_at = ? WHERE user_id = ? AND is_starter
        AND prefix IS NOT ? AND coalesce(prefix, '') NOT IN (SELECT value FROM json_each(?))`,
      prefix,
      stamp,
      new Date(stamp).toISOString(),
      accountId,
      prefix,
      JSON.stringify(keepPrefixes),
    );
    if (healed) announceChange(service, [accountId]);
    const state = triggersStateOf(accountRow(service, accountId));
    if (state.inlinePrefix === prefix || keepPrefixes.includes(state.inlinePrefix ?? '')) return { prefix };
    changeAccount(service, accountId, mergedTriggersState(service, accountId, { inlinePrefix: prefix }));
    return { prefix, inlinePrefix: prefix };
  });
};
