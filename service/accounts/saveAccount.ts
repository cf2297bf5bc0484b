import type { z } from 'zod';
import { type Service, timeText } from '../service.ts';
import { accountRow, triggersStateOf } from './accountRecord.ts';
import type { AccountSettings, accountChange, TriggersState } from './accountSettings.ts';

/** Merges field by field: a window sends only what it changed, or a copy in which the rest is old. */
export const saveTriggersState = (
  service: Service,
  accountId: number,
  change: Partial<TriggersState>,
): TriggersState => {
  const state = { ...triggersStateOf(accountRow(service, accountId)), ...change };
  service.db.update('accounts', accountId, { triggers_state: JSON.stringify(state) });
  return state;
};

/** What greets a user until they have answered or closed it. */
const SEEN_ONCE = [
  'resourcesTutorial',
  'tutorialDone',
  'firstExpansionHintDismissed',
  'reviewPromptStatus',
] as const satisfies (keyof AccountSettings)[];

export const saveAccount = (
  service: Service,
  accountId: number,
  { fullName, triggersState, ...settings }: z.output<typeof accountChange>,
): void =>
  service.db.transaction(() => {
    const row = accountRow(service, accountId);
    const stored = JSON.parse(row.settings) as AccountSettings;
    if (triggersState) saveTriggersState(service, accountId, triggersState);
    service.db.update('accounts', accountId, {
      full_name: fullName ?? row.full_name,
      settings: JSON.stringify({ ...stored, ...settings }),
      updated_at: timeText(service.now()),
    });
    const isNew = (name: keyof AccountSettings) =>
      settings[name] !== undefined && settings[name] !== stored[name];
    const tell = (event: string) =>
      service.db.afterCommit(() => service.events.toAccounts([accountId], event));
    if (isNew('telemetryConsent')) tell('telemetry_consent_updated');
    // The user's other computers needn't greet them any more.
    if (SEEN_ONCE.some(isNew)) tell('account_updated');
  });
