import type { SignedInCall } from './route.ts';

const KEPT_MS = 24 * 60 * 60_000;

/**
 * A creation whose answer got lost is sent again with the key that its form gave it: then it is answered with
 * the row that it made the first time.
 */
export const onceByKey = ({ service, caller, headers }: SignedInCall, create: () => number): number => {
  const key = headers['idempotency-key'];
  if (!key) return create();
  const { db } = service;
  return db.transaction(() => {
    db.change('DELETE FROM creations WHERE created_at < ?', service.now() - KEPT_MS);
    const made = db.value<number | undefined>(
      'SELECT row_id FROM creations WHERE account_id = ? AND key = ?',
      caller.accountId,
      key.slice(0, 100),
    );
    if (made !== undefined) return made;
    const id = create();
    db.insert('creations', {
      account_id: caller.accountId,
      key: key.slice(0, 100),
      row_id: id,
      created_at: service.now(),
    });
    return id;
  });
};
