/** What administrators may change of an account, and which of it they did: all else is the user's to keep. */
import { z } from 'zod';
import type { AdminAccount } from '#renderer/dashboard/data/adminRecords.ts';
import { rolesOf } from '#renderer/foundation/account.ts';

const switches = [
  'resourceTrigger',
  'previewResourceTrigger',
  'aiEnhanceTrigger',
  'aiSpeechTrigger',
] as const;

export const accountForm = z.object({
  fullName: z.string(),
  role: z.enum(['ROLE_USER', 'ROLE_ADMIN']),
  isSupport: z.boolean(),
  isActive: z.boolean(),
  emailSubscribe: z.boolean(),
  telemetryGranted: z.boolean(),
  activationMode: z.string(),
  inlineExpansionStyle: z.enum(['instant', 'delimiter']),
  resourceTrigger: z.boolean(),
  previewResourceTrigger: z.boolean(),
  aiEnhanceTrigger: z.boolean(),
  aiSpeechTrigger: z.boolean(),
  suggestionsFlag: z.boolean(),
  recallFlag: z.boolean(),
  /** Days as date fields hold them, or empty: they are those of whoever sits here. */
  bannedDate: z.string(),
  openaiBanUntil: z.string(),
});
export type AccountForm = z.infer<typeof accountForm>;

const flagsOf = ({ triggersState }: AdminAccount) =>
  (triggersState?.suggestFlags ?? {}) as { suggestions?: unknown; recall?: unknown };

const dayOf = (time: string | null | undefined): string => {
  if (!time || /^\d{4}-\d\d-\d\d$/.test(time)) return time ?? '';
  const date = new Date(time);
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
};
/** Up to its last moment, since the day named still belongs to a ban. */
const endOf = (day: string): string => new Date(`${day}T23:59:59.999`).toISOString();

export const accountFormOf = (account: AdminAccount): AccountForm => {
  const state = account.triggersState ?? {};
  const { suggestions, recall } = flagsOf(account);
  return {
    fullName: account.fullName ?? '',
    role: rolesOf(account).includes('ROLE_ADMIN') ? 'ROLE_ADMIN' : 'ROLE_USER',
    isSupport: rolesOf(account).includes('ROLE_CUSTOMER_SUPPORT'),
    isActive: Boolean(account.isActive),
    emailSubscribe: Boolean(account.emailSubscribe),
    telemetryGranted: account.telemetryConsent === 'granted',
    activationMode: state.activationMode || 'inline',
    inlineExpansionStyle: state.inlineExpansionStyle === 'delimiter' ? 'delimiter' : 'instant',
    resourceTrigger: state.resourceTrigger !== false,
    previewResourceTrigger: state.previewResourceTrigger !== false,
    aiEnhanceTrigger: state.aiEnhanceTrigger !== false,
    aiSpeechTrigger: state.aiSpeechTrigger !== false,
    suggestionsFlag: suggestions !== false,
    recallFlag: recall !== false,
    bannedDate: dayOf(account.bannedDate),
    openaiBanUntil: dayOf(account.openaiBanUntil),
  };
};

const rolesWith = (account: AdminAccount, change: Partial<AccountForm>): string[] => {
  const { role, isSupport } = { ...accountFormOf(account), ...change };
  return [
    ...rolesOf(account).filter((held) => held === 'ROLE_COMPANY_ADMIN'),
    'ROLE_USER',
    ...(role === 'ROLE_ADMIN' ? [role] : []),
    ...(isSupport ? ['ROLE_CUSTOMER_SUPPORT'] : []),
  ];
};

/** What the form has changed, as the account spells it; the service merges it into what holds by now. */
export const changesOf = (account: AdminAccount, form: Partial<AccountForm>): Partial<AdminAccount> => {
  const changed = <Name extends keyof AccountForm>(...names: readonly Name[]): Partial<AccountForm> =>
    Object.fromEntries(names.filter((name) => name in form).map((name) => [name, form[name]]));
  const { suggestionsFlag, recallFlag } = changed('suggestionsFlag', 'recallFlag');
  const suggestFlags = {
    ...(suggestionsFlag !== undefined && { suggestions: suggestionsFlag }),
    ...(recallFlag !== undefined && { recall: recallFlag }),
  };
  const triggersState = {
    ...changed('activationMode', 'inlineExpansionStyle', ...switches),
    ...(Object.keys(suggestFlags).length > 0 && { suggestFlags }),
  } as NonNullable<AdminAccount['triggersState']>;
  const roles = changed('role', 'isSupport');
  const { telemetryGranted, bannedDate, openaiBanUntil } = changed(
    ...(['telemetryGranted', 'bannedDate', 'openaiBanUntil'] as const),
  );
  return {
    ...changed('fullName', 'isActive', 'emailSubscribe'),
    ...(Object.keys(roles).length > 0 && { roles: rolesWith(account, roles) }),
    ...(telemetryGranted !== undefined && { telemetryConsent: telemetryGranted ? 'granted' : 'denied' }),
    ...(bannedDate !== undefined && { bannedDate: bannedDate || null }),
    ...(openaiBanUntil !== undefined && { openaiBanUntil: openaiBanUntil ? endOf(openaiBanUntil) : null }),
    ...(Object.keys(triggersState).length > 0 && { triggersState }),
  };
};
