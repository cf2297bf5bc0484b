import type { Service } from '../service.ts';

export interface LibraryTriggers {
  own: Set<string>;
  /** Untouched starter snippets by their trigger: an imported one may take their place. */
  starters: Map<string, number>;
}

export const libraryTriggers = ({ db }: Service, accountId: number): LibraryTriggers => {
  const rows = db.all<{ id: number; trigger: string; is_starter: number }>(
    `SELECT id, coalesce(prefix, '') || key AS trigger, is_starter FROM snippets
      WHERE user_id = ? AND team_id IS NULL AND destroy_time IS NULL`,
    accountId,
  );
  return {
    own: new Set(rows.filter(({ is_starter }) => !is_starter).map(({ trigger }) => trigger)),
    starters: new Map(rows.filter(({ is_starter }) => is_starter).map(({ trigger, id }) => [trigger, id])),
  };
};
