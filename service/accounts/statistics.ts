import { type Service, timeText } from '../service.ts';

interface Counts {
  success?: number;
  error?: number;
  charsSaved?: number;
  /** The tutorial's own expansions don't tell when an account was first really used. */
  demo?: boolean;
}

export const countExpansion = (
  { db, now }: Service,
  accountId: number,
  { success = 0, error = 0, charsSaved = 0, demo = false }: Counts,
): void => {
  const at = timeText(now());
  db.change(
    `INSERT INTO statistics (account_id, resources_success, resources_error, chars_saved,
      first_real_expansion_at, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?)
      ON CONFLICT DO UPDATE SET resources_success = resources_success + excluded.resources_success,
        resources_error = resources_error + excluded.resources_error,
        chars_saved = chars_saved + excluded.chars_saved,
        first_real_expansion_at = coalesce(first_real_expansion_at, excluded.first_real_expansion_at),
        updated_at = excluded.updated_at`,
    accountId,
    success,
    error,
    charsSaved,
    success && !demo ? at : null,
    at,
    at,
  );
};
