/** What the AI has written for the user, kept on this computer only, one file a user. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Database } from 'better-sqlite3';
import { logger } from '#main/log.ts';
import type { Id, NewResultHistoryEntry, ResultHistoryEntry, ResultRetention } from '#shared/records.ts';
import { openResultsFile } from './resultsFile.ts';
import { expiresAtForRetention } from './retention.ts';

const log = logger('resultHistory');

const MAX_TEXT = 20_000;
const DEFAULT_ROWS = 50;
const MAX_ROWS = 100;

interface Row {
  id: number;
  usage_id: number | null;
  feature_type: string | null;
  command_name: string | null;
  command_text: string | null;
  command_source: string | null;
  model: string | null;
  input_text: string | null;
  output_text: string | null;
  credits: number | null;
  status: string | null;
  saved_resource_id: number | null;
  saved_at: string | null;
  created_at: string;
  expires_at: string | null;
}

const entryOf = (row: Row): ResultHistoryEntry => ({
  id: row.id,
  usageId: row.usage_id,
  featureType: row.feature_type ?? '',
  commandName: row.command_name ?? '',
  commandText: row.command_text ?? '',
  commandSource: row.command_source ?? '',
  model: row.model ?? '',
  inputText: row.input_text ?? '',
  outputText: row.output_text ?? '',
  credits: row.credits,
  status: row.status ?? '',
  savedResourceId: row.saved_resource_id,
  savedAt: row.saved_at,
  createdAt: row.created_at,
  expiresAt: row.expires_at,
});

const cut = (text: unknown) => (text === null || text === undefined ? null : String(text).slice(0, MAX_TEXT));

const numberOr = <Other>(value: unknown, other: Other): number | Other => {
  const isGiven = value !== null && value !== undefined && value !== '';
  return isGiven && Number.isFinite(Number(value)) ? Number(value) : other;
};

export interface ListOptions {
  limit?: number | undefined;
  offset?: number | undefined;
  sortOrder?: string | undefined;
}

const paging = ({ limit, offset, sortOrder }: ListOptions) => ({
  limit: Math.min(Math.max(Math.trunc(numberOr(limit, 0)) || DEFAULT_ROWS, 1), MAX_ROWS),
  offset: Math.max(Math.trunc(numberOr(offset, 0)), 0),
  direction:
    String(sortOrder ?? '')
      .trim()
      .toUpperCase() === 'ASC'
      ? 'ASC'
      : 'DESC',
});

export const createResultHistory = () => {
  let open: { db: Database; userId: string } | null = null;

  const database = (): Database => {
    if (!open) throw new Error('Result history DB not initialized');
    return open.db;
  };

  const close = () => {
    try {
      open?.db.close();
    } catch (error) {
      log.warn('close failed', error);
    }
    open = null;
  };

  const purgeExpired = (now = new Date()): number =>
    open
      ? open.db
          .prepare('DELETE FROM results WHERE datetime(expires_at) <= datetime(?)')
          .run(now.toISOString()).changes
      : 0;

  const fileOf = (folder: string, userId: Id) => {
    const id = String(userId ?? '').trim();
    // The id becomes part of a file's name.
    if (!/^[A-Za-z0-9_-]+$/.test(id)) throw new Error('Opening the result history requires a user id');
    return { id, file: join(folder, `result-history-${id}.sqlite`) };
  };

  const get = (id: Id): ResultHistoryEntry | null => {
    const row = database().prepare('SELECT * FROM results WHERE id = ?').get(id) as Row | undefined;
    return row ? entryOf(row) : null;
  };

  const select = (where: string, order: string, values: string[], options: ListOptions) => {
    const { limit, offset, direction } = paging(options);
    purgeExpired();
    const sql = `SELECT * FROM results WHERE ${where} ORDER BY datetime(${order}) ${direction} LIMIT ? OFFSET ?`;
    return (
      database()
        .prepare(sql)
        .all(...values, limit, offset) as Row[]
    ).map(entryOf);
  };

  return {
    init(folder: string, userId: Id): void {
      const { id, file } = fileOf(folder, userId);
      if (open?.userId !== id) {
        close();
        open = { db: openResultsFile(file), userId: id };
      }
      purgeExpired();
    },

    hasFile: (folder: string, userId: Id): boolean => existsSync(fileOf(folder, userId).file),
    isOpen: (): boolean => open !== null,

    add(entry: NewResultHistoryEntry, retention: ResultRetention): ResultHistoryEntry | null {
      const db = database();
      if (retention === 'off') return null;
      const createdAt = entry.createdAt ?? new Date().toISOString();
      const expiresAt =
        entry.expiresAt === undefined
          ? expiresAtForRetention(retention, new Date(createdAt))
          : entry.expiresAt;
      const { lastInsertRowid } = db
        .prepare(
          `INSERT INTO results (usage_id, feature_type, command_name, command_text, command_source, model,
            input_text, output_text, credits, status, created_at, expires_at)
          VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        )
        .run(
          entry.usageId ?? null,
          entry.featureType || null,
          cut(entry.commandName),
          cut(entry.commandText),
          cut(entry.commandSource),
          cut(entry.model),
          cut(entry.inputText),
          cut(entry.outputText),
          numberOr(entry.credits, null),
          cut(entry.status || 'completed'),
          createdAt,
          expiresAt,
        );
      return get(Number(lastInsertRowid));
    },

    get,

    list({ featureType, ...options }: ListOptions & { featureType?: string | undefined }) {
      const type = String(featureType ?? '').trim();
      return type
        ? select('feature_type = ?', 'created_at', [type], options)
        : select('true', 'created_at', [], options);
    },

    listSaved({ query, ...options }: ListOptions & { query?: string | undefined }) {
      const text = `%${String(query ?? '')
        .trim()
        .toLowerCase()}%`;
      return select(
        `saved_resource_id IS NOT NULL
          AND (lower(coalesce(command_name, '')) LIKE ? OR lower(coalesce(output_text, '')) LIKE ?)`,
        'saved_at',
        [text, text],
        options,
      );
    },

    markSaved(id: number, resourceId: number | null): ResultHistoryEntry | null {
      database()
        .prepare('UPDATE results SET saved_resource_id = ?, saved_at = ?, expires_at = NULL WHERE id = ?')
        .run(numberOr(resourceId, null), new Date().toISOString(), id);
      return get(id);
    },

    delete: (id: number) => ({
      ok: true as const,
      removed: database().prepare('DELETE FROM results WHERE id = ?').run(id).changes,
    }),

    clear(): void {
      if (!open) return;
      open.db.exec('DELETE FROM results');
      // The deleted texts would else stay readable in the file.
      open.db.exec('VACUUM');
    },

    purgeExpired,
    close,
  };
};
