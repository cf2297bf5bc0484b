/**
 * How a program finds out that it has heard more than this database knows: a backup was put back, or a power cut took
 * the end. Each run of the service has a name that is its own, and counts the changes of libraries. A program keeps the
 * place that it was told last, such as "1784985480123-f3a9c1d2.57". What is saved after the loss stands under another
 * name, so it hides nothing; and whoever puts a backup in place has nothing to note.
 */
import { randomBytes } from 'node:crypto';
import { noteIfPossible } from '../noteIfPossible.ts';
import type { Database } from '../openDatabase.ts';
import type { Service } from '../service.ts';

/** Whatever brings a program a snippet, a newer version of one, or takes one away. */
const CHANGES = [
  'INSERT ON snippets',
  'UPDATE OF stamp ON snippets',
  'INSERT ON losses',
  'UPDATE ON losses',
  'INSERT ON team_access',
];

export const beginRun = (service: Service): void => {
  const { db } = service;
  const begun = service.stamp();
  const run = `${begun}-${randomBytes(4).toString('hex')}`;
  const note = (changes: number, stamp: string | number) =>
    `INSERT INTO history (run, changes, stamp) VALUES ('${run}', ${changes}, ${stamp})
      ON CONFLICT (run) DO UPDATE SET changes = changes + 1, stamp = max(stamp, excluded.stamp)`;
  // They belong to this run alone, and go with its connection.
  for (const [at, change] of CHANGES.entries())
    db.change(`CREATE TEMP TRIGGER counted_${at} AFTER ${change} BEGIN ${note(1, 'NEW.stamp')}; END`);
  // On a full disk the first change does it.
  noteIfPossible(service, () => db.change(note(0, begun)));
};

/** Where the database stands now. */
export const placeInHistory = (db: Database): string =>
  db.value<string>("SELECT run || '.' || changes FROM history WHERE id > 0 ORDER BY id DESC LIMIT 1") ?? '';

/** The stamp of the last change that is known here as well as to who was told that place; null when all are. */
export const lostAfter = (db: Database, place: string): number | null => {
  const [run = '', changes] = place.split('.');
  const known = db.one<{ changes: number; stamp: number }>(
    'SELECT changes, stamp FROM history WHERE run = ?',
    run,
  );
  if (known) return known.changes >= Number(changes) ? null : known.stamp;
  // The present run began after that one, even where a clock that was ahead has named it for a later time.
  const common = `SELECT stamp FROM history WHERE run < ? AND id < (SELECT max(id) FROM history)
    ORDER BY id DESC LIMIT 1`;
  return db.value<number | undefined>(common, run) ?? 0;
};
