import type { SignedInCall } from './route.ts';

const KEPT_MS = 24 * 60 * 60_000;

interface Creation<Made> {
  /**
   * The table, and behind a slash what else the key belongs to: no form's key may stand for a row of another kind. No
   * spaces.
   */
  kind: string;
  create(): number;
  /** Only what the caller may still read: the row may have changed hands since. */
  read(id: number): Made;
}

/**
 * A creation whose answer got lost is sent again with the key that its form gave it: then it is answered with
 * the row that it made the first time.
 */
export const onceByKey = <Made>(
  { service: { db, now }, caller, headers }: SignedInCall,
  { kind, create, read }: Creation<Made>,
): Made =>
  db.transaction(() => {
    const sent = headers['idempotency-key'];
    if (!sent) return read(create());
    const key = `${kind} ${sent.slice(0, 100)}`;
    db.change('DELETE FROM creations WHERE created_at < ?', now() - KEPT_MS);
    const made = db.value<number | undefined>(
      'SELECT row_id FROM creations WHERE account_id = ? AND key = ?',
      caller.accountId,
      key,
    );
    const [table] = kind.split('/');
    // What was deleted for good meanwhile is made anew: whoever saves it wants to have it.
    if (made !== undefined && db.value<number>(`SELECT count(*) FROM ${table} WHERE id = ?`, made))
      return read(made);
    const id = create();
    db.change(
      'INSERT OR REPLACE INTO creations (account_id, key, row_id, created_at) VALUES (?, ?, ?, ?)',
      caller.accountId,
      key,
      id,
      now(),
    );
    return read(id);
  });
