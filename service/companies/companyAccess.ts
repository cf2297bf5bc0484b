import { type AccountRow, accountRow, rolesOf } from '../accounts/accountRecord.ts';
import type { Caller } from '../http/route.ts';
import { forbidden } from '../problem.ts';
import type { Service } from '../service.ts';

const isAdministrator = (row: AccountRow, companyId: number | null) =>
  companyId !== null && row.company_id === companyId && rolesOf(row).includes('ROLE_COMPANY_ADMIN');

export const administersCompany = (service: Service, accountId: number, companyId: number | null): boolean =>
  companyId !== null && isAdministrator(accountRow(service, accountId), companyId);

/** Answers the caller's company, which is the only one that the caller can act on. */
export const requireCompanyAdministrator = (service: Service, { accountId }: Caller): number => {
  const row = accountRow(service, accountId);
  if (!isAdministrator(row, row.company_id)) throw forbidden("Only the company's administrator can do this.");
  return row.company_id!;
};

export const requireMember = (service: Service, { accountId }: Caller): number => {
  const { company_id } = accountRow(service, accountId);
  if (!company_id) throw forbidden('You belong to no company.');
  return company_id;
};
