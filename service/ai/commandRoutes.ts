import { z } from 'zod';
import { isSameHotkey } from '#shared/accelerator.ts';
import { announce } from '../events/announce.ts';
import { collection } from '../http/collection.ts';
import { textBetween } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Route, user } from '../http/route.ts';
import type { Versioned } from '../http/versions.ts';
import { conflict } from '../problem.ts';
import type { Service } from '../service.ts';

interface CommandRow extends Versioned {
  id: number;
  user_id: number;
  name: string;
  command: string;
  keybind: string | null;
  invoking_immediately: number;
  billing_type: string;
  model_tier: string;
  created_at: string;
}

/** The windows write "invokingImediately", with one "m". */
const commandRecord = (row: CommandRow) => ({
  id: row.id,
  name: row.name,
  command: row.command,
  keybind: row.keybind,
  keybinds: row.keybind ? [row.keybind] : [],
  invokingImediately: Boolean(row.invoking_immediately),
  billingType: row.billing_type,
  modelTier: row.model_tier,
  user_id: row.user_id,
  ...recordTimes(row),
});

/** The account carries its commands along. */
export const commandsOf = ({ db }: Service, accountId: number) =>
  db.all<CommandRow>('SELECT * FROM ai_commands WHERE user_id = ? ORDER BY id', accountId).map(commandRecord);

export const commandRoutes: Route[] = collection({
  path: '/secured/ai/commands',
  table: 'ai_commands',
  read: user,
  write: user,
  owned: true,
  body: z.object({
    name: textBetween('The name', 1, 200),
    command: textBetween('The command', 1, 20_000),
    keybind: z.string().max(100).nullish(),
    invokingImediately: z.boolean().default(false),
    billingType: z.enum(['user', 'company']).default('user'),
    modelTier: z.enum(['rapid', 'balanced']).default('rapid'),
  }),
  columns: ({ name, command, keybind, invokingImediately, billingType, modelTier }) => ({
    name,
    command,
    keybind: keybind || null,
    invoking_immediately: invokingImediately,
    billing_type: billingType,
    model_tier: modelTier,
  }),
  record: commandRecord,
  check: ({ service: { db }, caller }, { keybind }, row) => {
    if (!keybind || isSameHotkey(keybind, row?.keybind)) return;
    const others = db.all<{ id: number; keybind: string }>(
      'SELECT id, keybind FROM ai_commands WHERE user_id = ? AND keybind IS NOT NULL',
      caller.accountId,
    );
    if (others.some((other) => other.id !== row?.id && isSameHotkey(other.keybind, keybind)))
      throw conflict('Another of your commands has this key already.');
  },
  search: ['name', 'command'],
  missing: 'This command no longer exists.',
  // The keys are bound on every computer of the user.
  changed: ({ service, caller }) => announce(service, 'ai_commands_changed', [caller.accountId]),
  // One for each key that a command can have.
  limit: 50,
}).routes;
