/** The account as the server sends it; a sign-in adds the tokens. */
import type { ActivationMode, AICommand, Id, TriggersState } from '#shared/records.ts';

export interface CreditBalances {
  aiCredits?: number | null;
  aiSpeechCredits?: number | null;
  speechEligible?: boolean;
  companyId?: string;
}

export interface UserAccount {
  id?: Id;
  email?: string;
  fullName?: string;
  /** A list from the server, one text with commas when read back from local storage. */
  roles?: string[] | string | null;
  /** False until the address is confirmed. */
  isActive?: boolean;
  googleId?: string | null;
  /** Comes with a sign-in through Google, and is kept apart from the account. */
  googleRefreshToken?: string;
  theme?: string;
  /** The account says "system"; `theme` may then hold what that is at the moment. */
  isSystemTheme?: boolean;
  language?: string | null;
  editorType?: string;
  codeEditorSettings?: { theme?: string; language?: string; tabSize?: number } | null;
  enableNotifications?: boolean;
  playSound?: boolean;
  emailSubscribe?: boolean;
  telemetryConsent?: 'granted' | 'denied' | null;
  appStartupOnLaunch?: boolean | null;
  hotkey?: string | null;
  previewHotkey?: string | null;
  aiEnhanceHotkey?: string | null;
  whisperHotkey?: string | null;
  triggersState?: TriggersState & { activationMode?: ActivationMode };
  aiCommands?: AICommand[];
  resourcesTutorial?: boolean;
  tutorialDone?: boolean;
  reviewPromptStatus?: string | null;
  firstExpansionHintDismissed?: boolean;
  companyId?: Id | null;
  company_id?: Id | null;
  company?: { id?: Id; name?: string } | null;
  credits?: {
    aiCredits?: number | null;
    companyAiCredits?: number | null;
    aiSpeechCredits?: number | null;
    companyAiSpeechCredits?: number | null;
  };
  companyCredits?: { aiCredits?: number | null } | null;
  appSettings?: { whisperEnabled?: boolean; [limit: string]: unknown };
  createdAt?: string;
  dateCreated?: string;
  dateUpdated?: string;
  lastLogin?: string;
  phone?: string;
  serverTime?: number | string;
  accessToken?: string;
  refresh_token?: string;
  audioVizMode?: string;
}

export type Role = 'ROLE_USER' | 'ROLE_ADMIN' | 'ROLE_COMPANY_ADMIN' | 'ROLE_CUSTOMER_SUPPORT';

export const rolesOf = (account: UserAccount | undefined): string[] => {
  const roles = account?.roles;
  return typeof roles === 'string' ? roles.split(',').filter(Boolean) : (roles ?? []);
};

export const hasRole = (account: UserAccount | undefined, role: Role): boolean =>
  rolesOf(account).includes(role);

export const companyIdOf = (account: UserAccount | undefined): Id | undefined =>
  account?.companyId ?? account?.company_id ?? account?.company?.id ?? undefined;

/** Computed where it is needed: as a flag that comes late it would offer an administrator to "leave", which deletes. */
export const isCompanyAdmin = (account: UserAccount | undefined): boolean =>
  hasRole(account, 'ROLE_COMPANY_ADMIN') && companyIdOf(account) !== undefined;

/** One of the account's limits, such as "maxTeams"; nothing where none is set. */
export const limitOf = (account: UserAccount | undefined, name: string): number | undefined => {
  const limit = account?.appSettings?.[name];
  return limit == null ? undefined : Number(limit);
};
