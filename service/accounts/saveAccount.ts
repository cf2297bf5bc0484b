import type { z } from 'zod';
import { isSameHotkey } from '#shared/accelerator.ts';
import { conflict } from '../problem.ts';
import { type Service, timeText } from '../service.ts';
import { accountRow, triggersStateOf } from './accountRecord.ts';
import type { AccountSettings, accountChange, TriggersState } from './accountSettings.ts';
import { changeAccount } from './changeAccount.ts';

const isGroup = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Field by field, also within groups of settings: a window sends only what it changed. */
const merged = <Group extends object>(stored: Group, change: object): Group =>
  Object.fromEntries(
    Object.entries({ ...stored, ...change }).map(([name, value]) => {
      const before = (stored as Record<string, unknown>)[name];
      return [name, isGroup(before) && isGroup(value) ? merged(before, value) : value];
    }),
  ) as Group;

export const mergedTriggersState = (
  service: Service,
  accountId: number,
  change: Partial<TriggersState>,
): { triggers_state: string } => ({
  triggers_state: JSON.stringify(merged(triggersStateOf(accountRow(service, accountId)), change)),
});

/** One key can't do both. An account that has such a pair may keep it. */
const checkHotkeys = (stored: AccountSettings, change: Partial<AccountSettings>) => {
  const { hotkey, previewHotkey } = { ...stored, ...change };
  const isNew = hotkey !== stored.hotkey || previewHotkey !== stored.previewHotkey;
  if (isNew && isSameHotkey(hotkey, previewHotkey))
    throw conflict('Inserting and previewing snippets need different hotkeys.');
};

export const saveAccount = (
  service: Service,
  accountId: number,
  { fullName, triggersState = {}, ...settings }: z.output<typeof accountChange>,
): void =>
  service.db.transaction(() => {
    const row = accountRow(service, accountId);
    const stored = JSON.parse(row.settings) as AccountSettings;
    checkHotkeys(stored, settings);
    changeAccount(service, accountId, {
      ...mergedTriggersState(service, accountId, triggersState),
      full_name: fullName ?? row.full_name,
      settings: JSON.stringify(merged(stored, settings)),
      updated_at: timeText(service.now()),
    });
    const { telemetryConsent } = settings;
    if (telemetryConsent !== undefined && telemetryConsent !== stored.telemetryConsent)
      service.db.afterCommit(() => service.events.toAccounts([accountId], 'telemetry_consent_updated'));
  });
