import { z } from 'zod';
import { announce } from '../events/announce.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { notFound } from '../problem.ts';
import { type Service, timeText } from '../service.ts';

export interface CompanyRow {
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
  updated_at: string;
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

/** Its people or whom it has invited: only the administrator sees them. */
export const announcePeople = (service: Service, companyId: number): void =>
  announce(service, 'teams_changed', [findCompany(service, companyId).company_admin_user_id]);

/** What is not given stays as it is. */
export const saveCompanyDetails = (
  service: Service,
  id: number,
  details: z.output<typeof companyDetails>,
): CompanyRow => {
  service.db.change(
    `UPDATE companies SET industry = coalesce(?, industry), address = coalesce(?, address),
      phone_number = coalesce(?, phone_number), email = coalesce(?, email),
      website_url = coalesce(?, website_url), description = coalesce(?, description), updated_at = ?
      WHERE id = ?`,
    details.industry ?? null,
    details.address ?? null,
    details.phoneNumber ?? null,
    details.email ?? null,
    details.website_url ?? null,
    details.description ?? null,
    timeText(service.now()),
    id,
  );
  // Each account carries its company along.
  announce(service, 'account_updated', peopleOf(service, id));
  return findCompany(service, id);
};
