/**
 * Everything that the administrators' console has loaded. Screens that show the same kind of record share a
 * field, so each shows what was fetched last.
 */
import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type {
  AdminAccount,
  AdminDashboardState,
  AdminTrigger,
  AIError,
  AIUsageRecord,
  AppVersionEntry,
  Changelog,
  ChurnReason,
  Company,
  EmailLog,
  ErrorMessage,
  ExampleModerationCategory,
  Page,
  ResourceExecutionCount,
  Total,
  UninstallFeedback,
} from './adminRecords.ts';
import type { ResourceExample } from './exampleRecords.ts';
import { mergeFoundUsers } from './mergeFoundUsers.ts';
import { adminSlice, useDashboard } from './stores.ts';
import type { Ticket } from './ticketRecords.ts';

const initial: AdminDashboardState = {
  users: [],
  usersLoader: false,
  userDetails: {},
  usersDetailsLoader: false,
  userPropertyLoader: false,
  autocompleteUsers: [],
  autocompleteUsersLoader: false,
  autocompleteUsersQuery: null,
  totalAutocompleteUsers: 0,
  tickets: [],
  ticketsLoader: false,
  totalTickets: 0,
  ticketDetails: {},
  ticketLoader: false,
  refreshTicketsLoader: false,
  resourceExamples: [],
  resourceExamplesLoading: false,
  resourceExampleCategories: [],
  resourceExampleCategoriesLoader: false,
  errorMessages: [],
  errorMessagesLoader: false,
  emailLogs: [],
  emailLogsLoader: false,
  totalEmailLogs: 0,
  resourceExecutionCount: {},
  resourceExecutionCountLoader: false,
  totalErrorMessages: 0,
  appVersionsLoader: false,
  appVersions: [],
  churnReasons: [],
  churnReasonsLoader: false,
  totalChurnReasons: 0,
  uninstallFeedback: [],
  uninstallFeedbackLoader: false,
  totalUninstallFeedback: 0,
  companies: [],
  companiesLoader: false,
  companyDetailsLoader: false,
  companyDetails: {},
  totalCompanies: 0,
  triggers: [],
  triggersLoader: false,
  totalTriggers: null,
  changelogs: [],
  changelogsLoader: false,
  totalChangelogs: null,
  aiErrors: [],
  aiUsage: [],
  aiUsageLoader: false,
  totalAIUsage: 0,
  totalAIErrors: 0,
  aiErrorsLoader: false,
  aiErrorsByUser: [],
  totalAIErrorsByUser: 0,
  aiErrorsByUserLoader: false,
};

type ListReply<Row> = Reply<Wrapped<Row[]>>;

const headerTotal = (reply: { headers?: Reply['headers'] }): Total => reply.headers?.['x-total-count'];
const rowsOf = <Row>(reply: ListReply<Row>): Row[] => reply.data?.data ?? [];

const countedRows = <Row>(reply: ListReply<Row>): [rows: Row[], total: number] => {
  const rows = rowsOf(reply);
  const total = Number.parseInt(String(headerTotal(reply) ?? reply.headers?.['X-Total-Count']), 10);
  return [rows, Number.isNaN(total) ? rows.length : total];
};

interface Timed {
  createdAt?: string;
  updatedAt?: string;
}
const withTimes = <Row extends Timed>(row: Row) => ({
  ...row,
  created_at: row.createdAt,
  updated_at: row.updatedAt,
});

export interface UsagePayload extends Partial<Wrapped<AIUsageRecord[]>> {
  totalCount?: Total;
  pagination?: { total?: Total };
  headers?: Reply['headers'];
}

const request = requestCases<AdminDashboardState>();

export const adminDashboardReducer = slice<AdminDashboardState>(initial, {
  ...request('ADMIN_GET_USERS', 'usersLoader', (_, reply: ListReply<AdminAccount>) => ({
    users: reply.data,
    totalUsers: headerTotal(reply),
  })),
  ...request('ADMIN_SEARCH_AUTOCOMPLETE_USERS', 'autocompleteUsersLoader', mergeFoundUsers),
  ADMIN_SEARCH_AUTOCOMPLETE_USERS_RESET: (state) => ({
    ...state,
    autocompleteUsers: [],
    autocompleteUsersQuery: null,
    totalAutocompleteUsers: 0,
    autocompleteUsersLoader: false,
  }),
  ...request('ADMIN_GET_USER', 'usersDetailsLoader', (_, { data }: Wrapped<AdminAccount>) => ({
    userDetails: data,
  })),
  ...request('ADMIN_UPDATE_USER', 'userPropertyLoader'),
  ...request('ADMIN_DELETE_USER', 'usersLoader'),

  ...request('ADMIN_GET_TICKETS', 'ticketsLoader', (_, reply: ListReply<Ticket>) => ({
    tickets: rowsOf(reply),
    totalTickets: headerTotal(reply),
  })),
  ...request('GET_ADMIN_TICKET_DETAILS', 'ticketLoader', (_, { data }: Wrapped<Ticket>) => ({
    ticketDetails: data,
  })),
  ...request('REFRESH_ADMIN_MESSAGES', 'refreshTicketsLoader', (_, { data }: Wrapped<Ticket>) => ({
    ticketDetails: data,
  })),

  ...request(
    'ADMIN_GET_RESOURCE_EXAMPLES',
    'resourceExamplesLoading',
    (_, resourceExamples: ListReply<ResourceExample>) => ({ resourceExamples }),
  ),
  ...request(
    'ADMIN_GET_RESOURCE_EXAMPLE_CATEGORIES',
    'resourceExampleCategoriesLoader',
    (_, reply: ListReply<ExampleModerationCategory>) => ({ resourceExampleCategories: rowsOf(reply) }),
  ),

  ...request('ADMIN_GET_ERROR_MESSAGES', 'errorMessagesLoader', (_, reply: ListReply<ErrorMessage>) => ({
    errorMessages: rowsOf(reply).map(withTimes),
    totalErrorMessages: headerTotal(reply),
  })),
  ...request('ADMIN_DELETE_ERROR_MESSAGE', 'errorMessagesLoader'),
  ...request('ADMIN_GET_EMAIL_LOGS', 'emailLogsLoader', (_, reply: ListReply<EmailLog>) => ({
    emailLogs: rowsOf(reply).map(withTimes),
    totalEmailLogs: headerTotal(reply),
  })),
  ...request('ADMIN_GET_AI_ERRORS', 'aiErrorsLoader', (_, reply: ListReply<AIError>) => {
    const [aiErrors, totalAIErrors] = countedRows(reply);
    return { aiErrors, totalAIErrors };
  }),
  ...request('ADMIN_GET_AI_ERRORS_BY_USER', 'aiErrorsByUserLoader', (_, reply: ListReply<AIError>) => {
    const [aiErrorsByUser, totalAIErrorsByUser] = countedRows(reply);
    return { aiErrorsByUser, totalAIErrorsByUser };
  }),
  ...request('GET_ADMIN_AI_USAGE', 'aiUsageLoader', (_, payload: UsagePayload) => ({
    aiUsage: Array.isArray(payload.data) ? payload.data : [],
    totalAIUsage: payload.totalCount || payload.pagination?.total || headerTotal(payload) || 0,
  })),
  ...request(
    'ADMIN_GET_RESOURCE_EXECUTION_COUNT',
    'resourceExecutionCountLoader',
    (_, reply: Reply<Wrapped<ResourceExecutionCount>>) => ({ resourceExecutionCount: reply.data.data }),
  ),
  ...request('ADMIN_GET_APP_VERSIONS', 'appVersionsLoader', (_, reply: ListReply<AppVersionEntry>) => ({
    appVersions: rowsOf(reply),
  })),
  ...request('ADMIN_GET_CHURN_REASONS', 'churnReasonsLoader', (_, reply: ListReply<ChurnReason>) => ({
    churnReasons: reply.data,
    totalChurnReasons: headerTotal(reply),
  })),
  ...request(
    'ADMIN_GET_UNINSTALL_FEEDBACK',
    'uninstallFeedbackLoader',
    (_, reply: ListReply<UninstallFeedback>) => ({
      uninstallFeedback: reply.data,
      totalUninstallFeedback: headerTotal(reply),
    }),
  ),

  ...request('GET_ADMIN_COMPANIES', 'companiesLoader', (_, reply: ListReply<Company>) => ({
    companies: reply.data,
    totalCompanies: headerTotal(reply),
  })),
  // These three never show that they load: what stood there stays until the answer takes its place.
  GET_ADMIN_COMPANY_DETAILS_SUCCESS: (state, payload: CompanyPayload) => ({
    ...state,
    companyDetails: companyOf(payload),
  }),
  ADMIN_GET_TRIGGERS_SUCCESS: (state, reply: ListReply<AdminTrigger>) => ({
    ...state,
    triggers: reply.data,
    totalTriggers: headerTotal(reply),
  }),
  GET_ADMIN_CHANGELOGS_SUCCESS: (state, reply: ListReply<Changelog>) => ({
    ...state,
    changelogs: reply.data,
    totalChangelogs: headerTotal(reply),
  }),
});

type CompanyPayload = Partial<Wrapped<Partial<Company> & Partial<Wrapped<Company>>>> & Partial<Company>;
const companyOf = (payload: CompanyPayload | null): Partial<Company> =>
  payload?.data?.data || payload?.data || payload || {};

adminSlice.fill(adminDashboardReducer);

export const useAdmin = <Value>(read: (state: AdminDashboardState) => Value): Value =>
  useDashboard(({ adminDashboardReducer: state }) => read(state ?? initial));

export const totalOf = (total: Total): number => Number(total) || 0;
export const rowsOfPage = <Row>(page: Page<Row>): Row[] => (Array.isArray(page) ? page : (page.data ?? []));
