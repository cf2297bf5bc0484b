import { z } from 'zod';
import {
  type AccountRow,
  accountRecord,
  accountRow,
  type Role,
  rolesOf,
  triggersStateOf,
} from '../accounts/accountRecord.ts';
import { accountChange } from '../accounts/accountSettings.ts';
import { changeAccount } from '../accounts/changeAccount.ts';
import { confirmAddress } from '../accounts/confirmAddress.ts';
import { createAccount } from '../accounts/createAccount.ts';
import { deleteAccount } from '../accounts/deleteAccount.ts';
import { newPassword } from '../accounts/newPassword.ts';
import { saveAccount } from '../accounts/saveAccount.ts';
import { revokeSignIns } from '../accounts/signIns.ts';
import { suspendAccount } from '../accounts/suspendAccount.ts';
import { announcePeople, findCompany } from '../companies/companyRecord.ts';
import { created, pageOf } from '../http/answer.ts';
import { type Condition, type Listing, listRows } from '../http/listRows.ts';
import { isSet, pathId } from '../http/queryValues.ts';
import { emailAddress, readBody } from '../http/readBody.ts';
import { admin, type Query, type Route, type SignedInCall } from '../http/route.ts';
import { conflict, forbidden, invalid } from '../problem.ts';
import type { Service } from '../service.ts';
import { announceMembership } from '../teams/membership.ts';
import { snippetSummary } from './snippetSummary.ts';

interface AdminRow extends AccountRow {
  resources_success: number | null;
  last_seen_platform: string | null;
  last_seen_app_version: string | null;
  last_seen_keyboard_layout: string | null;
}

const COLUMNS = 'a.*, st.resources_success';
const ACCOUNTS = 'accounts a LEFT JOIN statistics st ON st.account_id = a.id';

const adminRecord = (service: Service, row: AdminRow) => ({
  ...accountRecord(service, row),
  resourcesSuccess: row.resources_success ?? 0,
  lastSeenPlatform: row.last_seen_platform,
  lastSeenAppVersion: row.last_seen_app_version,
  lastSeenKeyboardLayout: row.last_seen_keyboard_layout,
  bannedDate: row.banned_at,
  openaiBanUntil: row.openai_ban_until,
  destroyTime: row.suspended_at,
});

const demoExpansions = "coalesce(json_extract(a.triggers_state, '$.demoExpansions'), 0)";

const filters = (query: Query): Condition[] => {
  const conditions: Condition[] = [
    [isSet(query.destroy_time) ? 'a.suspended_at IS NOT NULL' : 'a.suspended_at IS NULL'],
  ];
  if (query.isActive) conditions.push(['a.is_active = ?', Number(isSet(query.isActive))]);
  if (isSet(query.emailSubscribe)) conditions.push(["json_extract(a.settings, '$.emailSubscribe')"]);
  if (isSet(query.noCompany))
    conditions.push([
      'a.company_id IS NULL OR a.id = ?',
      query.includeUserId ? pathId(query.includeUserId) : 0,
    ]);
  return conditions;
};

const listing = (query: Query): Listing => ({
  columns: COLUMNS,
  from: ACCOUNTS,
  id: 'a.id',
  where: filters(query),
  search: ['a.email'],
  orderBy: {
    created_at: 'a.created_at',
    destroy_time: 'a.suspended_at',
    id: 'a.id',
    email: 'a.email',
    full_name: 'fold(a.full_name)',
    last_login: 'a.last_login',
    is_active: 'a.is_active',
    resources_success: 'st.resources_success',
    real_expansions: `coalesce(st.resources_success, 0) - ${demoExpansions}`,
    demo_expansions: demoExpansions,
    activation_mode: "json_extract(a.triggers_state, '$.activationMode')",
    inline_expansion_style: "json_extract(a.triggers_state, '$.inlineExpansionStyle')",
    telemetry_consent: "json_extract(a.settings, '$.telemetryConsent')",
    hotkey: "json_extract(a.settings, '$.hotkey')",
    last_seen_platform: 'a.last_seen_platform',
    last_seen_app_version: 'a.last_seen_app_version',
    last_seen_keyboard_layout: 'a.last_seen_keyboard_layout',
    roles: 'a.roles',
    resources_tutorial: "json_extract(a.settings, '$.resourcesTutorial')",
  },
});

const listAccounts = ({ service, query }: SignedInCall) =>
  pageOf(listRows<AdminRow>(service.db, listing(query), query), (row) => adminRecord(service, row));

const readAccount = ({ service }: SignedInCall, id: number) => {
  accountRow(service, id);
  return adminRecord(
    service,
    service.db.one<AdminRow>(`SELECT ${COLUMNS} FROM ${ACCOUNTS} WHERE a.id = ?`, id)!,
  );
};

const date = z.string().max(50).nullish();

const adminChange = accountChange.extend({
  roles: z
    .array(z.enum(['ROLE_USER', 'ROLE_ADMIN', 'ROLE_COMPANY_ADMIN', 'ROLE_CUSTOMER_SUPPORT']))
    .optional(),
  isActive: z.boolean().optional(),
  bannedDate: date,
  openaiBanUntil: date,
});

/** Who runs a company is decided where its administrator is chosen, not here. */
const newRoles = (row: AccountRow, wanted: readonly Role[]): Role[] => {
  const given = wanted.filter((role) => role !== 'ROLE_COMPANY_ADMIN');
  if (!given.length) throw invalid('Choose at least one role.');
  return [...new Set([...given, ...rolesOf(row).filter((role) => role === 'ROLE_COMPANY_ADMIN')])];
};

const newAccount = z.object({
  email: emailAddress,
  password: newPassword,
  confirmPassword: z.string(),
  fullName: z.string().max(1000).default(''),
});

const otherThanOwn = ({ caller, params }: SignedInCall): number => {
  const id = pathId(params.id);
  if (id === caller.accountId) throw forbidden('You cannot do this to your own account.');
  return id;
};

export const adminAccountRoutes: Route[] = [
  admin('GET /secured/admin/users', listAccounts),
  admin('GET /secured/admin/users/autocomplete', listAccounts),
  admin('GET /secured/admin/users/:id', (call) => readAccount(call, pathId(call.params.id))),

  admin('POST /secured/admin/users', async (call) => {
    const { confirmPassword, ...account } = readBody(newAccount, call.body);
    if (confirmPassword !== account.password) throw invalid('The two passwords differ.');
    return created(readAccount(call, await createAccount(call.service, account)));
  }),

  admin('PUT /secured/admin/users/:id', (call) => {
    const { service, params, body } = call;
    const { db } = service;
    const { roles, isActive, bannedDate, openaiBanUntil, ...change } = readBody(adminChange, body);
    const row = accountRow(service, pathId(params.id));
    // The last administrator would lock everybody out.
    if (bannedDate || (isActive === false && row.is_active) || (roles && !roles.includes('ROLE_ADMIN')))
      otherThanOwn(call);
    db.transaction(() => {
      saveAccount(service, row.id, change);
      if (roles) changeAccount(service, row.id, { roles: JSON.stringify(newRoles(row, roles)) });
      if (isActive) confirmAddress(service, row.id);
      if (isActive === false) changeAccount(service, row.id, { is_active: false });
      if (openaiBanUntil !== undefined)
        db.update('accounts', row.id, { openai_ban_until: openaiBanUntil || null });
      if (bannedDate === undefined) return;
      db.update('accounts', row.id, { banned_at: bannedDate || null });
      if (bannedDate) revokeSignIns(service, row.id, 'all');
    });
    return readAccount(call, row.id);
  }),

  admin('DELETE /secured/admin/users/:id', (call) => {
    const { id } = accountRow(call.service, otherThanOwn(call));
    if (isSet(call.query.force)) deleteAccount(call.service, id);
    else suspendAccount(call.service, id);
    return { id };
  }),

  admin('POST /secured/admin/users/:id/restore', (call) => {
    const { id } = accountRow(call.service, pathId(call.params.id));
    call.service.db.update('accounts', id, { suspended_at: null });
    return readAccount(call, id);
  }),

  admin('DELETE /secured/admin/users/:id/access-tokens', ({ service, params }) => ({
    revoked: revokeSignIns(service, pathId(params.id), 'all'),
  })),

  admin('POST /secured/admin/users/:id/company', (call) => {
    const { service, params, body } = call;
    const { companyId } = readBody(z.object({ companyId: z.coerce.number().int().positive() }), body);
    const row = accountRow(service, pathId(params.id));
    if (row.company_id) throw conflict('This person belongs to a company already.');
    if (findCompany(service, companyId).status !== 'active') throw conflict('This company is not active.');
    service.db.transaction(() => {
      changeAccount(service, row.id, { company_id: companyId });
      announceMembership(service, [row.id], null);
      announcePeople(service, companyId);
    });
    return readAccount(call, row.id);
  }),

  admin('GET /secured/users/:id/resources-meta', ({ service, caller, params }) => {
    const row = accountRow(service, pathId(params.id));
    // The screen tells administrators that this look leaves a trace.
    service.log(`Account ${caller.accountId} looked at the summary of account ${row.id}'s snippets.`);
    return { ...snippetSummary(service, row.id), starterPack: triggersStateOf(row).starterPack ?? null };
  }),
];
