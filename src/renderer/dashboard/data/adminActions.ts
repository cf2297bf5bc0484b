/** Every call to the service that only administrators make. A failure is told by the client's own rules. */
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import {
  apiClient,
  type Changes,
  type Query,
  type Reply,
  type Wrapped,
} from '#renderer/foundation/apiClient.ts';
import { reportLatest, reportWhile } from '#renderer/foundation/reportWhile.ts';
import { serverAction } from '#renderer/foundation/serverAction.ts';
import type { AppAction } from '#renderer/foundation/slices/slice.ts';
import { errorMessage } from '#shared/plainError.ts';
import type { Id } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import type {
  AdminAccount,
  AdminListQuery,
  AdminTrigger,
  AIError,
  AIUsageQuery,
  AIUsageRecord,
  AppVersionEntry,
  Changelog,
  ChangelogBody,
  ChurnReason,
  Company,
  CompanyBody,
  EmailLog,
  ErrorMessage,
  ExampleModerationCategory,
  ResourceExecutionCount,
  TriggerBody,
  UninstallFeedback,
} from './adminRecords.ts';
import type { UsagePayload } from './adminStore.ts';
import type { ExampleStatus, ResourceExample } from './exampleRecords.ts';
import type { FoundPage } from './mergeFoundUsers.ts';
import type { Ticket } from './ticketRecords.ts';

const ADMIN = '/secured/admin';
const CHANGELOGS = '/secured/changelogs';
const VERSIONS = '/secured/app-versions';

const read = <Data>(path: string, query?: object) =>
  apiClient.get<Wrapped<Data>>(path, query && withoutEmpty(query));

const withoutEmpty = (query: object): Query =>
  Object.fromEntries(Object.entries(query).filter(([, value]) => value !== '' && value != null));

/** One record: its slice gets the body, which holds it in `data`. */
const record = { payload: ({ data }: Reply) => data };

// Users

interface UserQuery extends AdminListQuery {
  userId?: Id;
  /** Only suspended accounts. */
  destroy_time?: true;
  isActive?: true;
  emailSubscribe?: true;
  noCompany?: true;
  includeUserId?: Id;
}
export const getAdminGetUsers = reportLatest(
  serverAction('ADMIN_GET_USERS', (query: UserQuery) => read<AdminAccount[]>(`${ADMIN}/users`, query)),
);
export const adminGetUser = reportLatest(
  serverAction('ADMIN_GET_USER', (id: Id) => read(`${ADMIN}/users/${id}`), record),
);
export const adminUpdateUser = serverAction('ADMIN_UPDATE_USER', (id: Id, account: Partial<AdminAccount>) =>
  apiClient.put<Wrapped<AdminAccount>>(`${ADMIN}/users/${id}`, account),
);
export const adminCreateUser = serverAction(
  'ADMIN_CREATE_USER',
  (account: { email: string; password: string; confirmPassword: string; fullName: string }) =>
    apiClient.post<Wrapped<AdminAccount>>(`${ADMIN}/users`, account),
);
/** Suspends the account, or deletes it for good. */
export const adminDeleteUser = serverAction('ADMIN_DELETE_USER', (id: Id, forGood = false) =>
  apiClient.deleteMethod(`${ADMIN}/users/${id}`, forGood ? { params: { force: true } } : {}),
);
export const adminRestoreUser = serverAction('ADMIN_RESTORE_USER', (id: Id) =>
  apiClient.post(`${ADMIN}/users/${id}/restore`),
);
export const adminDeleteUserAccessToken = serverAction('ADMIN_DELETE_USER_ACCESS_TOKEN', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/users/${id}/access-tokens`),
);

interface SearchQuery {
  /** Missing for all users. */
  q?: string | null;
  /** From 0. */
  page: number;
  pageSize: number;
}
const searches = requestToken();
const search = serverAction(
  'ADMIN_SEARCH_AUTOCOMPLETE_USERS',
  (query: SearchQuery) => read<AdminAccount[]>(`${ADMIN}/users/autocomplete`, query),
  {
    payload: ({ data, headers }, { q, page }): FoundPage => ({
      data: data.data,
      isFirstPage: page === 0,
      query: q ?? null,
      totalCount: Number(headers['x-total-count']),
    }),
  },
);
export const searchAutocompleteUsers = (query: SearchQuery) => reportWhile(searches.next(), search(query));
export const resetAutocompleteUsers = (): AppAction => {
  searches.cancel();
  return { type: actionTypes.ADMIN_SEARCH_AUTOCOMPLETE_USERS_RESET };
};

// Tickets

interface TicketQuery extends AdminListQuery {
  /** One type, or several with commas between them. */
  type?: string;
  status?: string;
}
export const adminGetTickets = reportLatest(
  serverAction('ADMIN_GET_TICKETS', (query: TicketQuery) => read<Ticket[]>(`${ADMIN}/tickets`, query)),
);
const ticket = (id: Id) => read<Ticket>(`${ADMIN}/tickets/${id}`);
export const adminGetTicket = reportLatest(serverAction('GET_ADMIN_TICKET_DETAILS', ticket, record));
export const adminRefreshMessages = reportLatest(
  serverAction(
    'REFRESH_ADMIN_MESSAGES',
    // Every few seconds: nobody has asked for it, so nobody is told of a failure.
    (id: Id) =>
      apiClient.get<Wrapped<Ticket>>(`${ADMIN}/tickets/${id}`, undefined, {
        background: true,
        bookkeeping: true,
      }),
    record,
  ),
);
/** Users may mark their own ticket as read. */
export const adminChangeTicketProperties = serverAction(
  'ADMIN_CHANGE_TICKET',
  (id: Id, changes: Partial<Pick<Ticket, 'status' | 'type' | 'unread'>>) =>
    apiClient.patch<Wrapped<Ticket>>(`${ADMIN}/tickets/${id}`, changes),
);
export const adminDeleteTicket = serverAction('ADMIN_DELETE_TICKET', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/tickets/${id}`),
);

// Snippet examples

interface ExampleQuery extends AdminListQuery {
  selectedCategory?: Id;
  status?: ExampleStatus;
}
export const adminGetResourceExamplesData = reportLatest(
  serverAction('ADMIN_GET_RESOURCE_EXAMPLES', (query: ExampleQuery) =>
    read<ResourceExample[]>(`${ADMIN}/resource-examples`, query),
  ),
);
export const adminGetResourceExampleCategories = serverAction('ADMIN_GET_RESOURCE_EXAMPLE_CATEGORIES', () =>
  read<ExampleModerationCategory[]>(`${ADMIN}/resource-examples/categories`),
);
export const adminEditResource = serverAction(
  'ADMIN_PATCH_RESOURCE_EXAMPLES',
  (id: Id, body: Changes<ResourceExample>) =>
    apiClient.patch<Wrapped<ResourceExample>>(`${ADMIN}/resource-examples/${id}`, body),
);
export const adminDeleteResourceExample = serverAction('ADMIN_DELETE_RESOURCE_EXAMPLES', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/resource-examples/${id}`),
);

// Companies

interface CompanyQuery extends AdminListQuery {
  userId?: Id;
  companyId?: string;
  includeCredits?: true;
}
export const adminGetCompanies = reportLatest(
  serverAction('GET_ADMIN_COMPANIES', (query: CompanyQuery) => read<Company[]>(`${ADMIN}/companies`, query)),
);
/** The members of that company may call it, too. */
export const adminGetACompany = reportLatest(
  serverAction('GET_ADMIN_COMPANY_DETAILS', (id: Id) => read(`${ADMIN}/companies/${id}`), record),
);
export const adminCreateCompany = serverAction('POST_ADMIN_COMPANIES', (body: CompanyBody) =>
  apiClient.post<Wrapped<Company>>(`${ADMIN}/companies`, body),
);
export const adminEditACompany = serverAction(
  'PUT_ADMIN_COMPANY',
  (id: Id, body: Changes<CompanyBody & Pick<Company, 'status'>>) =>
    apiClient.put<Wrapped<Company>>(`${ADMIN}/companies/${id}`, body),
);
export const adminDeleteACompany = serverAction('DELETE_ADMIN_COMPANY', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/companies/${id}`),
);

// Hotkey choices

export const adminGetTriggers = reportLatest(
  serverAction('ADMIN_GET_TRIGGERS', (query: AdminListQuery & { type?: AdminTrigger['type'] }) =>
    read<AdminTrigger[]>(`${ADMIN}/triggers`, query),
  ),
);
export const adminAddTrigger = serverAction('ADMIN_ADD_TRIGGERS', (body: TriggerBody) =>
  apiClient.post<Wrapped<AdminTrigger>>(`${ADMIN}/triggers`, body),
);
export const adminEditTriggers = serverAction('ADMIN_UPDATE_TRIGGERS', (id: Id, body: Changes<TriggerBody>) =>
  apiClient.put<Wrapped<AdminTrigger>>(`${ADMIN}/triggers/${id}`, body),
);
export const adminDeleteTrigger = serverAction('ADMIN_DELETE_TRIGGERS', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/triggers/${id}`),
);

// Errors

const ERRORS = `${ADMIN}/error-messages`;
export const adminGetErrorMessages = reportLatest(
  serverAction('ADMIN_GET_ERROR_MESSAGES', (query: AdminListQuery & { destroy_time?: true }) =>
    read<ErrorMessage[]>(ERRORS, query),
  ),
);
export const adminDeleteErrorMessage = serverAction('ADMIN_DELETE_ERROR_MESSAGE', (id: Id) =>
  apiClient.deleteMethod(`${ERRORS}/${id}`),
);
/** These two touch no slice, so nothing has to be dispatched. They answer nothing after a failure. */
const deleteErrors = (params: Query) =>
  apiClient.deleteMethod(ERRORS, { params }).catch((error) => {
    console.warn(`[api] deleting errors failed: ${errorMessage(error)}`);
  });
export const adminDeleteErrorMessagesBulk = (ids: readonly Id[]) => deleteErrors({ ids: ids.join(',') });
export const adminDeleteAllErrorMessages = () => deleteErrors({ clearAll: true });

export interface AIErrorQuery {
  page?: number;
  pageSize?: number;
  q?: string;
  code?: string;
  userId?: string;
  email?: string;
  sortBy?: string;
  sortOrder?: 'asc' | 'desc';
}
export const adminGetAIErrors = reportLatest(
  serverAction('ADMIN_GET_AI_ERRORS', (query: AIErrorQuery) => read<AIError[]>(`${ADMIN}/ai-errors`, query)),
);
export const adminGetAIErrorsByUser = reportLatest(
  serverAction('ADMIN_GET_AI_ERRORS_BY_USER', (userId: Id, query: AIErrorQuery) =>
    read<AIError[]>(`${ADMIN}/ai-errors/by-user/${userId}`, query),
  ),
);
export const adminDeleteAIError = serverAction('ADMIN_DELETE_AI_ERROR', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/ai-errors/${id}`),
);

// Figures

export const getAdminAIUsage = reportLatest(
  serverAction(
    'GET_ADMIN_AI_USAGE',
    (query: AIUsageQuery) => read<AIUsageRecord[]>(`${ADMIN}/ai-usage`, query),
    { payload: ({ data, headers }): UsagePayload => ({ ...data, headers }) },
  ),
);
export const adminGetResourcesExecutionCount = serverAction('ADMIN_GET_RESOURCE_EXECUTION_COUNT', () =>
  read<ResourceExecutionCount>(`${ADMIN}/execution-count`),
);
export const getAdminChurnReasons = reportLatest(
  serverAction('ADMIN_GET_CHURN_REASONS', (query: AdminListQuery) =>
    read<ChurnReason[]>(`${ADMIN}/churn-reasons`, query),
  ),
);
export const adminDeleteChurnReason = serverAction('ADMIN_DELETE_CHURN_REASON', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/churn-reasons/${id}`),
);
export const getAdminUninstallFeedback = reportLatest(
  serverAction('ADMIN_GET_UNINSTALL_FEEDBACK', (query: AdminListQuery) =>
    read<UninstallFeedback[]>(`${ADMIN}/uninstall-feedback`, query),
  ),
);
export const adminDeleteUninstallFeedback = serverAction('ADMIN_DELETE_UNINSTALL_FEEDBACK', (id: Id) =>
  apiClient.deleteMethod(`${ADMIN}/uninstall-feedback/${id}`),
);

// Versions and news

export const getAppVersions = serverAction('ADMIN_GET_APP_VERSIONS', () => read<AppVersionEntry[]>(VERSIONS));
export const updateAppVersions = serverAction(
  'ADMIN_UPDATE_APP_VERSION',
  (changed: Record<string, AppVersionEntry>) =>
    apiClient.put<Wrapped<AppVersionEntry[]>>(VERSIONS, { changed }),
);
export const adminGetChangelogs = reportLatest(
  serverAction('GET_ADMIN_CHANGELOGS', (query: AdminListQuery) => read<Changelog[]>(CHANGELOGS, query)),
);
export const adminAddChangelog = serverAction('POST_ADMIN_CHANGELOG', (body: ChangelogBody) =>
  apiClient.post<Wrapped<Changelog>>(CHANGELOGS, body),
);
export const adminEditChangelog = serverAction(
  'PUT_ADMIN_CHANGELOG',
  (id: Id, body: Changes<ChangelogBody>) => apiClient.put<Wrapped<Changelog>>(`${CHANGELOGS}/${id}`, body),
);
export const adminDeleteChangelog = serverAction('DELETE_ADMIN_CHANGELOG', (id: Id) =>
  apiClient.deleteMethod(`${CHANGELOGS}/${id}`),
);

// Mails

export const adminGetEmailLogs = reportLatest(
  serverAction('ADMIN_GET_EMAIL_LOGS', (query: AdminListQuery & { destroy_time?: true }) =>
    read<EmailLog[]>(`${ADMIN}/email-logs`, query),
  ),
);
/** The caller gets the answer itself, and hears of a failure. */
export const adminGetEmailLogBody = async (id: Id): Promise<{ id: Id; body?: string | null }> =>
  (await apiClient.get<{ id: Id; body?: string | null }>(`${ADMIN}/email-logs/${id}`)).data;
