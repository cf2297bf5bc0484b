import { z } from 'zod';
import { accountRow, rolesOf } from '../accounts/accountRecord.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Listing, listRows } from '../http/listRows.ts';
import { pathId, wholeNumber } from '../http/queryValues.ts';
import { readBody, readChange, textBetween } from '../http/readBody.ts';
import { admin, type Query, type Route, type SignedInCall, user } from '../http/route.ts';
import { forbidden } from '../problem.ts';
import { timeText } from '../service.ts';
import { appointAdministrator } from './appointAdministrator.ts';
import {
  type CompanyRow,
  companyColumns,
  companyDetails,
  findCompany,
  saveCompany,
  wholeCompany,
} from './companyRecord.ts';
import { deleteCompany } from './leaveCompany.ts';

const listing = (query: Query): Listing => ({
  columns: '*',
  from: 'companies',
  id: 'id',
  // What is no number is no company's.
  where: query.companyId ? [['id = ?', wholeNumber(query.companyId.trim()) ?? 0]] : [],
  search: ['name'],
  orderBy: {
    created_at: 'created_at',
    updated_at: 'updated_at',
    name: 'fold(name)',
    industry: 'fold(industry)',
    address: 'fold(address)',
    phone_number: 'phone_number',
    email: 'email',
    website_url: 'website_url',
    status: 'status',
    ai_credits: 'ai_credits',
    ai_speech_credits: 'ai_speech_credits',
  },
});

const listCompanies = ({ service, query }: SignedInCall) =>
  pageOf(listRows<CompanyRow>(service.db, listing(query), query), (row) => ({
    ...wholeCompany(service, row),
    aiCredits: row.ai_credits,
    aiSpeechCredits: row.ai_speech_credits,
  }));

const companyBody = companyDetails.extend({
  name: textBetween('The name', 1, 200),
  company_admin_user_id: z.coerce.number().int().positive(),
  status: z.enum(['active', 'inactive']).default('active'),
});

export const adminCompanyRoutes: Route[] = [
  admin('GET /secured/companies', listCompanies),
  admin('GET /secured/admin/companies', listCompanies),

  // A company's own people read it too.
  user('GET /secured/admin/companies/:id', ({ service, caller, params }) => {
    const account = accountRow(service, caller.accountId);
    if (params.id !== String(account.company_id) && !rolesOf(account).includes('ROLE_ADMIN'))
      throw forbidden('This is not your company.');
    return wholeCompany(service, findCompany(service, pathId(params.id)));
  }),

  admin('POST /secured/admin/companies', ({ service, body }) => {
    const { name, company_admin_user_id, ...details } = readBody(companyBody, body);
    return service.db.transaction(() => {
      const now = timeText(service.now());
      const id = service.db.insert('companies', {
        ...companyColumns(details),
        name,
        company_admin_user_id,
        created_at: now,
        updated_at: now,
      });
      appointAdministrator(service, id, company_admin_user_id);
      return created(wholeCompany(service, findCompany(service, id)));
    });
  }),

  admin('PUT /secured/admin/companies/:id', ({ service, params, body }) => {
    const change = readChange(companyBody, body);
    const company = findCompany(service, pathId(params.id));
    const administrator = change.company_admin_user_id ?? company.company_admin_user_id;
    return service.db.transaction(() => {
      const saved = saveCompany(service, company, body, change);
      if (administrator === company.company_admin_user_id) return wholeCompany(service, saved);
      appointAdministrator(service, company.id, administrator);
      return wholeCompany(service, findCompany(service, company.id));
    });
  }),

  admin('DELETE /secured/admin/companies/:id', ({ service, caller, params }) => {
    const { id } = findCompany(service, pathId(params.id));
    deleteCompany(service, id, caller.accountId);
    return { id };
  }),
];
