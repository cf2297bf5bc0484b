import type { z } from 'zod';
import { type Service, timeText } from '../service.ts';
import { accountRow, triggersStateOf } from './accountRecord.ts';
import type { AccountSettings, accountChange, TriggersState } from './accountSettings.ts';
import { changeAccount } from './changeAccount.ts';

/** Merges field by field: a window sends only what it changed, or a copy in which the rest is old. */
export const mergedTriggersState = (
  service: Service,
  accountId: number,
  change: Partial<TriggersState>,
): { triggers_state: string } => ({
  triggers_state: JSON.stringify({ ...triggersStateOf(accountRow(service, accountId)), ...change }),
});

export const saveAccount = (
  service: Service,
  accountId: number,
  { fullName, triggersState = {}, ...settings }: z.output<typeof accountChange>,
): void =>
  service.db.transaction(() => {
    const row = accountRow(service, accountId);
    const stored = JSON.parse(row.settings) as AccountSettings;
    changeAccount(service, accountId, {
      ...mergedTriggersState(service, accountId, triggersState),
      full_name: fullName ?? row.full_name,
      settings: JSON.stringify({ ...stored, ...settings }),
      updated_at: timeText(service.now()),
    });
    const { telemetryConsent } = settings;
    if (telemetryConsent !== undefined && telemetryConsent !== stored.telemetryConsent)
      service.db.afterCommit(() => service.events.toAccounts([accountId], 'telemetry_consent_updated'));
  });
