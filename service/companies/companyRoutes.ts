import { z } from 'zod';
import { accountRow, rolesOf } from '../accounts/accountRecord.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { countsAtOnce } from '../accounts/confirmAddress.ts';
import { createAccount } from '../accounts/createAccount.ts';
import { deleteAccount } from '../accounts/deleteAccount.ts';
import { newPassword } from '../accounts/newPassword.ts';
import { personName } from '../accounts/personName.ts';
import { suspendAccount } from '../accounts/suspendAccount.ts';
import { announce } from '../events/announce.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Condition, countRows, type Listing, listRows } from '../http/listRows.ts';
import { isSet, pathId } from '../http/queryValues.ts';
import { emailAddress, readBody, readChange } from '../http/readBody.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { sendConfirmation } from '../mail/accountMails.ts';
import { forbidden, invalid, notFound } from '../problem.ts';
import { requireCompanyAdministrator, requireMember } from './companyAccess.ts';
import { companyDetails, findCompany, peopleOf, saveCompany, wholeCompany } from './companyRecord.ts';
import { deleteCompany, leaveCompany } from './leaveCompany.ts';

interface PersonRow {
  id: number;
  email: string;
  full_name: string;
  roles: string;
  created_from_company_id: number | null;
  created_at: string;
  updated_at: string;
}

/** The company that may delete the account: none, once it belongs to an administrator of the server. */
const createdBy = (row: PersonRow) =>
  rolesOf(row).includes('ROLE_ADMIN') ? null : row.created_from_company_id;

const personRecord = (row: PersonRow) => ({
  id: row.id,
  email: row.email,
  fullName: row.full_name,
  createdFromCompanyId: createdBy(row),
  ...recordTimes(row),
});

const people = ({ service, caller, query }: SignedInCall): Listing => {
  const outside: Condition[] = query.excludeTeamId
    ? [
        [
          `email NOT IN (SELECT i.email FROM invitations i JOIN teams t ON t.id = i.team_id
            WHERE t.id = ? AND t.company_id = accounts.company_id AND i.status IN ('PENDING', 'ACCEPTED'))`,
          pathId(query.excludeTeamId),
        ],
      ]
    : [];
  return {
    columns: '*',
    from: 'accounts',
    id: 'id',
    where: [['company_id = ?', requireCompanyAdministrator(service, caller)], ...outside],
    search: ['email', 'full_name'],
    orderBy: { created_at: 'created_at', email: 'email', full_name: 'fold(full_name)' },
  };
};

const findPerson = ({ service, caller, params }: SignedInCall): PersonRow => {
  const row = service.db.one<PersonRow>(
    'SELECT * FROM accounts WHERE id = ? AND company_id = ?',
    pathId(params.id),
    requireCompanyAdministrator(service, caller),
  );
  if (!row) throw notFound('This person is not in your company.');
  return row;
};

const renamePerson = (call: SignedInCall) => {
  const { id } = findPerson(call);
  const { fullName } = readBody(z.object({ fullName: personName }), call.body);
  changeAccount(call.service, id, { full_name: fullName });
  announce(call.service, 'teams_changed', [call.caller.accountId]);
  return personRecord(findPerson(call));
};

/** The id in the path repeats the caller's own company; another one's is refused. */
const ownCompany = ({ params }: SignedInCall, companyId: number): number => {
  if (params.id !== String(companyId)) throw forbidden('This is not your company.');
  return companyId;
};

const administratorStays = () => forbidden('The administrator cannot leave the company, only delete it.');

const newPerson = z.object({
  email: emailAddress,
  password: newPassword.max(127, { error: 'A password has at most 127 characters.' }),
  confirmPassword: z.string(),
  fullName: personName,
});

export const companyRoutes: Route[] = [
  user('GET /secured/company-users', (call) =>
    pageOf(listRows<PersonRow>(call.service.db, people(call), call.query), personRecord),
  ),
  user('GET /secured/company-users-count', (call) => countRows(call.service.db, people(call))),
  user('GET /secured/company-users/:id', (call) => personRecord(findPerson(call))),

  user('POST /secured/company-users', async (call) => {
    const { service, caller, body } = call;
    const companyId = requireCompanyAdministrator(service, caller);
    const { confirmPassword, ...account } = readBody(newPerson, body);
    if (confirmPassword !== account.password) throw invalid('The two passwords differ.');
    const isActive = countsAtOnce(service);
    const id = await createAccount(service, { ...account, companyId, isActive });
    if (!isActive) sendConfirmation(call, { id, email: account.email }).catch(() => {});
    announce(service, 'teams_changed', [caller.accountId]);
    return created(personRecord(findPerson({ ...call, params: { id: String(id) } })));
  }),

  user('PUT /secured/company-users/:id', renamePerson),
  user('PUT /secured/update-company-user-property/:id', renamePerson),

  user('DELETE /secured/company-users/:id', (call) => {
    const { service, caller, query } = call;
    const person = findPerson(call);
    const { id } = person;
    if (id === caller.accountId || createdBy(person) !== accountRow(service, caller.accountId).company_id)
      throw forbidden('Only accounts that your company created can be deleted here.');
    if (isSet(query.force)) deleteAccount(service, id);
    else suspendAccount(service, id);
    announce(service, 'teams_changed', [caller.accountId]);
    return { id };
  }),

  user('POST /secured/remove-user-from-company/:id', (call) => {
    const { service, caller } = call;
    const companyId = requireCompanyAdministrator(service, caller);
    const { id } = findPerson(call);
    if (id === caller.accountId) throw administratorStays();
    leaveCompany(service, id, companyId);
    return {};
  }),

  // Its administrator can only delete it; with other people in it the program has to say that this is meant.
  user('POST /secured/exit-company/:id', (call) => {
    const { service, caller, body } = call;
    const companyId = ownCompany(call, requireMember(service, caller));
    const { deletesCompany } = readBody(z.object({ deletesCompany: z.boolean().default(false) }), body);
    if (findCompany(service, companyId).company_admin_user_id !== caller.accountId)
      leaveCompany(service, caller.accountId, companyId);
    else if (deletesCompany || peopleOf(service, companyId).length === 1)
      deleteCompany(service, companyId, caller.accountId);
    else throw administratorStays();
    return {};
  }),

  user('PUT /secured/update-own-company/:id', (call) => {
    const id = ownCompany(call, requireCompanyAdministrator(call.service, call.caller));
    const change = readChange(companyDetails, call.body);
    return wholeCompany(
      call.service,
      saveCompany(call.service, findCompany(call.service, id), call.body, change),
    );
  }),

  user('GET /secured/companies/:id/credits', (call) => {
    const id = ownCompany(call, requireMember(call.service, call.caller));
    const { ai_credits, ai_speech_credits, status } = findCompany(call.service, id);
    return { aiCredits: ai_credits, aiSpeechCredits: ai_speech_credits, speechEligible: status === 'active' };
  }),
];
