import { commandsOf } from '../ai/commandRoutes.ts';
import { recordTimes } from '../http/recordTimes.ts';
import { speechEnabled, speechNotice } from '../notices/serverSettings.ts';
import { notFound } from '../problem.ts';
import type { Service } from '../service.ts';
import type { AccountSettings, TriggersState } from './accountSettings.ts';

export type Role = 'ROLE_USER' | 'ROLE_ADMIN' | 'ROLE_COMPANY_ADMIN' | 'ROLE_CUSTOMER_SUPPORT';

export interface AccountRow {
  id: number;
  email: string;
  password_hash: string | null;
  google_id: string | null;
  full_name: string;
  roles: string;
  is_active: number;
  settings: string;
  triggers_state: string;
  company_id: number | null;
  created_from_company_id: number | null;
  ai_credits: number;
  ai_speech_credits: number;
  last_login: string | null;
  suspended_at: string | null;
  banned_at: string | null;
  openai_ban_until: string | null;
  created_at: string;
  updated_at: string;
}

/** How much an account may hold. */
export const LIMITS = {
  maxResourceFolders: 50,
  maxResourceToFolders: 200,
  maxTeams: 10,
  maxSharedTeams: 20,
  maxTeamResources: 500,
  maxTeamMembers: 50,
  companyMaxTeams: 50,
  companyMaxTeamMembers: 100,
  maxDeletedResources: 500,
  maxDeletedTeamsResources: 500,
  maxDeletedCompanyTeamsResources: 500,
} as const;

export const accountRow = ({ db }: Service, id: number): AccountRow => {
  const row = db.one<AccountRow>('SELECT * FROM accounts WHERE id = ?', id);
  if (!row) throw notFound('This account no longer exists.');
  return row;
};

export const rolesOf = ({ roles }: Pick<AccountRow, 'roles'>): Role[] => JSON.parse(roles);

export const triggersStateOf = ({ triggers_state }: Pick<AccountRow, 'triggers_state'>): TriggersState =>
  JSON.parse(triggers_state);

/** The account as its owner's programs know it. */
export const accountRecord = (service: Service, row: AccountRow) => {
  const company = row.company_id
    ? service.db.one<{ id: number; name: string; ai_credits: number; ai_speech_credits: number }>(
        'SELECT id, name, ai_credits, ai_speech_credits FROM companies WHERE id = ?',
        row.company_id,
      )
    : undefined;
  return {
    ...(JSON.parse(row.settings) as AccountSettings),
    id: row.id,
    email: row.email,
    fullName: row.full_name,
    // Without mail nobody can confirm anything.
    isActive: Boolean(row.is_active) || !service.outside.isWritten('mail'),
    roles: rolesOf(row),
    googleId: row.google_id,
    triggersState: triggersStateOf(row),
    aiCommands: commandsOf(service, row.id),
    companyId: company?.id ?? null,
    company: company ? { id: company.id, name: company.name } : null,
    credits: {
      aiCredits: row.ai_credits,
      aiSpeechCredits: row.ai_speech_credits,
      companyAiCredits: company?.ai_credits ?? null,
      companyAiSpeechCredits: company?.ai_speech_credits ?? null,
    },
    companyCredits: company ? { aiCredits: company.ai_credits } : null,
    appSettings: {
      whisperEnabled: speechEnabled(service),
      whisperNotice: speechNotice(service, row.id),
      ...LIMITS,
    },
    ...recordTimes(row),
    lastLogin: row.last_login,
    serverTime: service.now(),
  };
};
