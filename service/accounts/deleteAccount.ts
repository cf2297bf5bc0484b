import type { Service } from '../service.ts';
import { timeText } from '../service.ts';
import { SNIPPET_COLUMNS, SNIPPETS, type SnippetRow } from '../snippets/snippetStore.ts';
import { deleteSnippets } from '../snippets/snippetTrash.ts';
import { accountRow, triggersStateOf } from './accountRecord.ts';
import { revokeSignIns } from './signIns.ts';

interface Reason {
  reason_code: string;
  reason_text?: string | null | undefined;
  os_platform?: string | null | undefined;
  app_version?: string | null | undefined;
}

interface Options {
  reason: Reason;
  /** The program that asked signs itself out; the others are told. */
  stayingSignIn: string;
}

const DAY_MS = 86_400_000;

export const deleteAccount = (service: Service, id: number, { reason, stayingSignIn }: Options): void => {
  const { db } = service;
  db.transaction(() => {
    const row = accountRow(service, id);
    const counts = db.one<{ resources_success: number; first_real_expansion_at: string | null }>(
      'SELECT resources_success, first_real_expansion_at FROM statistics WHERE account_id = ?',
      id,
    );
    db.insert(
      `INSERT INTO churn_reasons (reason_code, reason_text, os_platform, app_version, days_alive, had_expanded,
        expansions, demo_expansions, snippets, created_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      reason.reason_code,
      reason.reason_text ?? null,
      reason.os_platform ?? null,
      reason.app_version ?? null,
      Math.floor((service.now() - Date.parse(row.created_at)) / DAY_MS),
      Number(Boolean(counts?.resources_success)),
      counts?.resources_success ?? 0,
      triggersStateOf(row).demoExpansions,
      db.value<number>('SELECT count(*) FROM snippets WHERE user_id = ? AND destroy_time IS NULL', id),
      timeText(service.now()),
    );
    // Whoever shares a team with this account loses these snippets too.
    deleteSnippets(
      service,
      db.all<SnippetRow>(
        `SELECT ${SNIPPET_COLUMNS} FROM ${SNIPPETS} WHERE s.user_id = ? OR t.user_id = ?`,
        id,
        id,
      ),
    );
    revokeSignIns(service, id, { except: stayingSignIn });
    db.change('DELETE FROM accounts WHERE id = ?', id);
  });
};
