import type { Service } from '../service.ts';

/** Of whoever has the address; without an account they know at least the sender, who speaks theirs. */
export const languageFor = ({ db }: Service, email: string, senderId: number): string | null =>
  db.value<string | null | undefined>(
    `SELECT settings ->> 'language' AS language FROM accounts
      WHERE (email = ? OR id = ?) AND language IS NOT NULL ORDER BY email = ? DESC`,
    email,
    senderId,
    email,
  ) ?? null;
