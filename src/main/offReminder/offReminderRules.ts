/** What the dashboard says about the reminder, as the main process keeps it. */
import type { OffReminderSettings } from '#shared/records.ts';

export type OffReminderRules = Omit<OffReminderSettings, 'on' | 'how'> & { mode: OffReminderSettings['how'] };

const HOTKEY_LENGTH = 64;
const KEPT_NOTICES = 10;

const timeOf = (value: unknown): number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0;

export const readRules = (
  sent: Partial<Record<keyof OffReminderSettings, unknown>> = {},
): OffReminderRules => ({
  mode: sent.how === 'delimiter' || sent.how === 'hotkey' ? sent.how : 'instant',
  punctuation: sent.punctuation === true,
  hotkey: typeof sent.hotkey === 'string' && sent.hotkey.length <= HOTKEY_LENGTH ? sent.hotkey : null,
  quietFrom: timeOf(sent.quietFrom),
  quietUntil: timeOf(sent.quietUntil),
  snoozedUntil: timeOf(sent.snoozedUntil),
  notified: Array.isArray(sent.notified)
    ? sent.notified.slice(-KEPT_NOTICES).map(timeOf).filter(Boolean)
    : [],
});
