import { z } from 'zod';
import { announce } from '../events/announce.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { nextVersion, type Versioned } from '../http/versions.ts';
import type { Row } from '../openDatabase.ts';
import { notFound } from '../problem.ts';
import type { Service } from '../service.ts';

export interface CompanyRow extends Versioned {
  id: number;
  name: string;
  industry: string | null;
  address: string | null;
  phone_number: string | null;
  email: string | null;
  website_url: string | null;
  description: string | null;
  status: 'active' | 'inactive';
  company_admin_user_id: number;
  ai_credits: number;
  ai_speech_credits: number;
  created_at: string;
}

export const companyRecord = (row: CompanyRow) => ({
  id: row.id,
  name: row.name,
  industry: row.industry,
  address: row.address,
  phoneNumber: row.phone_number,
  email: row.email,
  website_url: row.website_url,
  description: row.description,
  status: row.status,
  company_admin_user_id: row.company_admin_user_id,
  ...recordTimes(row),
});

export const findCompany = ({ db }: Service, id: number): CompanyRow => {
  const row = db.one<CompanyRow>('SELECT * FROM companies WHERE id = ?', id);
  if (!row) throw notFound('This company no longer exists.');
  return row;
};

const line = z.string().max(500).nullish();

export const companyDetails = z.object({
  industry: line,
  address: line,
  phoneNumber: line,
  email: line,
  website_url: line,
  description: z.string().max(10_000).nullish(),
});

export const peopleOf = ({ db }: Service, companyId: number): number[] =>
  db.all<{ id: number }>('SELECT id FROM accounts WHERE company_id = ?', companyId).map(({ id }) => id);

/** What goes with it when it is deleted; its people only lose it. */
const contentsOf = ({ db }: Service, companyId: number) => {
  const count = (sql: string) => db.value<number>(`SELECT count(*) FROM ${sql}`, companyId);
  return {
    people: count('accounts WHERE company_id = ?'),
    teams: count('teams WHERE company_id = ?'),
    snippets: count(
      'snippets WHERE destroy_time IS NULL AND team_id IN (SELECT id FROM teams WHERE company_id = ?)',
    ),
  };
};

export const wholeCompany = (service: Service, row: CompanyRow) => ({
  ...companyRecord(row),
  contents: contentsOf(service, row.id),
});

/** Its people or whom it has invited: only the administrator sees them. */
export const announcePeople = (service: Service, companyId: number): void =>
  announce(service, 'teams_changed', [findCompany(service, companyId).company_admin_user_id]);

export const companyColumns = ({ phoneNumber, ...details }: z.output<typeof companyDetails>): Row => {
  const given = Object.entries({ ...details, phone_number: phoneNumber });
  return Object.fromEntries(
    given.filter((column): column is [string, string | null] => column[1] !== undefined),
  );
};

/** Its administrator and its status are not for its own people to change. */
export const saveCompany = (
  service: Service,
  row: CompanyRow,
  body: unknown,
  change: z.output<typeof companyDetails> &
    Partial<Pick<CompanyRow, 'name' | 'status' | 'company_admin_user_id'>>,
): CompanyRow => {
  service.db.update('companies', row.id, {
    ...companyColumns(change),
    ...nextVersion({ service, body, row, current: companyRecord(row), change }),
  });
  // Each account carries its company along.
  announce(service, 'account_updated', peopleOf(service, row.id));
  return findCompany(service, row.id);
};
