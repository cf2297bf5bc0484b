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
  db.insert(
    `INSERT INTO churn_reasons (reason_code, reason_text, os_platform, app_version, days_alive, had_expanded,
      expansions, demo_expansions, snippets, created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    reason.reason_code,
    reason.reason_text ?? null,
    reason.os_platform ?? null,
    reason.app_version ?? null,
    Math.floor((now() - Date.parse(row.created_at)) / DAY_MS),
    Number(expansions > 0),
    expansions,
    triggersStateOf(row).demoExpansions,
    db.value<number>('SELECT count(*) FROM snippets WHERE user_id = ? AND destroy_time IS NULL', accountId),
    timeText(now()),
  );
};
