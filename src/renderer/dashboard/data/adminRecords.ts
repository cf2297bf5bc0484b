/** What the service tells administrators. Its times come in both spellings only where both stand here. */
import type { UserAccount } from '#renderer/foundation/account.ts';
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import type { Id } from '#shared/records.ts';
import type { ResourceExample } from './exampleRecords.ts';
import type { Ticket } from './ticketRecords.ts';

export interface AdminListQuery {
  /** From 0; the tickets, the AI usage and the lists of cards count from 1. */
  page?: number;
  pageSize?: number;
  q?: string;
  orderDirection?: 'asc' | 'desc';
  orderBy?: string;
}

export interface AdminAccount extends UserAccount {
  id: Id;
  resourcesSuccess?: number;
  lastSeenPlatform?: string | null;
  lastSeenAppVersion?: string | null;
  lastSeenKeyboardLayout?: string | null;
  bannedDate?: string | null;
  openaiBanUntil?: string | null;
  /** Suspended since. */
  destroyTime?: string | null;
}

export interface Company {
  id: Id;
  name: string;
  industry: string;
  address: string;
  phoneNumber: string;
  email: string;
  website_url: string;
  description: string;
  company_admin_user_id: Id;
  status: 'active' | 'inactive';
  createdAt: string;
  updatedAt: string;
  /** What goes with the company, and who only loses it. */
  contents?: { people: number; teams: number; snippets: number };
  /** Balances come only when they were asked for. */
  aiCredits?: number;
  aiSpeechCredits?: number;
}
export type CompanyBody = Omit<
  Company,
  'id' | 'status' | 'createdAt' | 'updatedAt' | 'contents' | 'aiCredits' | 'aiSpeechCredits'
>;

export interface Changelog {
  id: Id;
  title: string;
  version: string;
  date: string | null;
  description: string;
  createdAt: string;
  updatedAt?: string;
}
export type ChangelogBody = Omit<Changelog, 'id' | 'createdAt' | 'updatedAt'>;

export interface AdminTrigger {
  id: Id;
  type: 'hotkey' | 'preview-resource-hotkey';
  name: string;
  hotkey: string;
  recommended: boolean;
  createdAt: string;
  updatedAt?: string;
}
export type TriggerBody = Omit<AdminTrigger, 'id' | 'createdAt' | 'updatedAt'>;

export interface ErrorMessage {
  id: Id;
  user_id: Id | null;
  value: unknown;
  createdAt?: string;
  updatedAt?: string;
  created_at?: string;
  updated_at?: string;
}

export interface AIError {
  id: Id;
  user_id: Id;
  email: string;
  message: string;
  code: string;
  createdAt?: string;
  created_at?: string;
}

export interface EmailLog {
  id: Id;
  recipient: string;
  type: string;
  subject: string;
  status?: 'sent' | 'failed' | '';
  ses_message_id: string | null;
  error: string | null;
  createdAt?: string;
  updatedAt?: string;
  created_at?: string;
  updated_at?: string;
}

/** Numbers may come as texts. */
type Amount = number | string | null;

export interface AIUsageRecord {
  id: Id;
  user_id: Id;
  user_email?: string;
  user_name?: string;
  user?: { email?: string; fullName?: string };
  feature_type: string;
  duration_seconds?: Amount;
  transcription_model?: string | null;
  language?: string | null;
  client_app_version?: string | null;
  client_app_os?: string | null;
  ai_speech_credits_consumed?: Amount;
  ai_credits_consumed?: Amount;
  remaining_credits_at_time?: Amount;
  user_ai_credits_now?: Amount;
  user_ai_speech_credits_now?: Amount;
  billing_owner?: 'user' | 'company' | null;
  word_count?: Amount;
  created_at?: string;
  updated_at?: string;
}

export interface AIUsageQuery {
  /** From 1. */
  page: number;
  pageSize: number;
  targetUserId?: Id;
  feature?: string;
  unconfirmedOnly?: 1;
  startDate?: string;
  endDate?: string;
  dateFilterType?: 'created_at' | 'updated_at';
  sortField?: string;
  sortOrder?: 'asc' | 'desc';
}

export interface ExecutionTotals {
  totalResourcesSuccess?: number;
  totalResourcesError?: number;
}
/** Counts by group of users: those of their own, and those of companies. */
export type ResourceExecutionCount = Record<string, ExecutionTotals>;

export interface AppVersionEntry {
  env?: string;
  version?: string;
}

export interface ChurnReason {
  id: Id;
  reason_code: string | null;
  reason_text: string | null;
  os_platform: string | null;
  app_version: string | null;
  days_alive: number | null;
  had_expanded: boolean;
  expansions: number | null;
  demo_expansions: number | null;
  snippets: number | null;
  created_at?: string;
  createdAt?: string;
}

export interface UninstallFeedback {
  id: Id;
  feedback_source: string | null;
  rating: number | null;
  /** Codes with commas between them. */
  reason_codes: string | null;
  feedback_text: string | null;
  email: string | null;
  os_platform: string | null;
  app_version: string | null;
  locale: string | null;
  user_id_hash: string | null;
  ip_hash: string | null;
  created_at?: string;
  createdAt?: string;
}

export interface ExampleModerationCategory {
  name: string;
  /** The id that the list of examples is asked for. */
  value: Id;
}

/** What the picker of users has found so far, for one search text. */
export interface FoundUsers {
  autocompleteUsers: AdminAccount[];
  autocompleteUsersQuery: string | null;
  totalAutocompleteUsers: number;
}

/** A number as the service's header tells it; `totalOf` reads it. */
export type Total = string | number | null | undefined;
/** The body of an answer, or the empty list before the first one. */
export type Page<Row> = Partial<Wrapped<Row[]>> | never[];

export interface AdminDashboardState extends FoundUsers {
  users: Page<AdminAccount>;
  usersLoader: boolean;
  userDetails: Partial<AdminAccount>;
  usersDetailsLoader: boolean;
  userPropertyLoader: boolean;
  autocompleteUsersLoader: boolean;
  tickets: Ticket[];
  ticketsLoader: boolean;
  totalTickets: Total;
  ticketDetails: Partial<Ticket>;
  ticketLoader: boolean;
  refreshTicketsLoader: boolean;
  resourceExamples: Reply<Wrapped<ResourceExample[]>> | never[];
  resourceExamplesLoading: boolean;
  resourceExampleCategories: ExampleModerationCategory[];
  resourceExampleCategoriesLoader: boolean;
  errorMessages: ErrorMessage[];
  errorMessagesLoader: boolean;
  emailLogs: EmailLog[];
  emailLogsLoader: boolean;
  totalEmailLogs: Total;
  resourceExecutionCount: ResourceExecutionCount;
  resourceExecutionCountLoader: boolean;
  totalErrorMessages: Total;
  appVersionsLoader: boolean;
  appVersions: AppVersionEntry[];
  churnReasons: Page<ChurnReason>;
  churnReasonsLoader: boolean;
  totalChurnReasons: Total;
  uninstallFeedback: Page<UninstallFeedback>;
  uninstallFeedbackLoader: boolean;
  totalUninstallFeedback: Total;
  companies: Page<Company>;
  companiesLoader: boolean;
  companyDetailsLoader: boolean;
  companyDetails: Partial<Company>;
  totalCompanies: Total;
  triggers: Page<AdminTrigger>;
  triggersLoader: boolean;
  totalTriggers: Total;
  changelogs: Page<Changelog>;
  changelogsLoader: boolean;
  totalChangelogs: Total;
  aiErrors: AIError[];
  aiUsage: AIUsageRecord[];
  aiUsageLoader: boolean;
  totalAIUsage: Total;
  totalAIErrors: number;
  aiErrorsLoader: boolean;
  aiErrorsByUser: AIError[];
  totalAIErrorsByUser: number;
  aiErrorsByUserLoader: boolean;
  /** Missing until the first list of users has come. */
  totalUsers?: Total;
}
