import { type Service, timeText } from '../service.ts';
import { accountRow, triggersStateOf } from './accountRecord.ts';

export interface Reason {
  reason_code: string;
  reason_text?: string | null | undefined;
  os_platform?: string | null | undefined;
  app_version?: string | null | undefined;
}

const DAY_MS = 86_400_000;

/** Keeps why somebody leaves, and how far they had come, without keeping who it was. */
export const recordChurn = (service: Service, accountId: number, reason: Reason): void => {
  const { db, now } = service;
  const row = accountRow(service, accountId);
  const expansions =
    db.value<number | undefined>(
      'SELECT resources_success FROM statistics WHERE account_id = ?',
      accountId,
    ) ?? 0;
  db.insert('churn_reasons', {
    reason_code: reason.reason_code,
    reason_text: reason.reason_text ?? null,
    os_platform: reason.os_platform ?? null,
    app_version: reason.app_version ?? null,
    days_alive: Math.floor((now() - Date.parse(row.created_at)) / DAY_MS),
    had_expanded: expansions > 0,
    expansions,
    demo_expansions: triggersStateOf(row).demoExpansions,
    snippets: db.value<number>(
      'SELECT count(*) FROM snippets WHERE user_id = ? AND destroy_time IS NULL',
      accountId,
    ),
    created_at: timeText(now()),
  });
};
