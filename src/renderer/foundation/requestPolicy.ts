/** Which failures of a request are quiet, which ones pass by themselves, and how long slow ones may take. */
import type { AxiosRequestConfig } from 'axios';

export const AI_REQUEST_TIMEOUT_MS = 185_000;
export const IMPORT_REQUEST_TIMEOUT_MS = 120_000;
export const EXECUTE_RESOURCE_TIMEOUT_MS = 8_000;

/** The reasons that the server gives with a 401. */
export const AUTH_API_ERROR_CODE = {
  NO_TOKEN: 'AUTH_NO_TOKEN',
  EXPIRED_TOKEN: 'AUTH_EXPIRED_TOKEN',
  TOKEN_ERROR: 'AUTH_TOKEN_ERROR',
  ACCOUNT_BANNED: 'AUTH_ACCOUNT_BANNED',
  SESSION_INVALIDATED: 'AUTH_SESSION_INVALIDATED',
  INVALID_TOKEN: 'AUTH_INVALID_TOKEN',
} as const;

export const HTTP_CODES = {
  OK: 200,
  CREATED: 201,
  BAD_REQUEST: 400,
  UNAUTHORIZED: 401,
  FORBIDDEN: 403,
  NOT_FOUND: 404,
  CONFLICT: 409,
  TOO_MANY_REQUESTS: 429,
  INTERNAL_SERVER_ERROR: 500,
  SERVICE_NOT_AVAILABLE: 503,
} as const;

/** Reads that the program makes by itself: nobody waits for them, so nobody hears of their failure. */
export const BACKGROUND_REQUEST_PATHS = [
  '/resources/sync',
  '/secured/statistics/',
  '/app-versions',
  '/maintenance-window/current',
  '/secured/admin/whisper-connections/',
];

declare module 'axios' {
  interface AxiosRequestConfig {
    /** Failures that pass by themselves stay quiet. */
    background?: boolean;
    /** Failures other than 401 go back to the caller untouched. */
    bookkeeping?: boolean;
    /** Sent again once after a token refresh. */
    _retry?: boolean;
  }
}

/** What the rules read of a failed request; any thrown value may be asked about. */
export interface RequestFailure {
  code?: string;
  message?: string;
  config?: AxiosRequestConfig;
  response?: { status?: number; data?: unknown };
  cause?: unknown;
}

export const asFailure = (error: unknown): RequestFailure =>
  error && typeof error === 'object' ? (error as RequestFailure) : {};

export const isClientTimeout = (error: unknown): boolean => {
  const { code, message } = asFailure(error);
  return code === 'ECONNABORTED' || code === 'ETIMEDOUT' || /^timeout of \d+ms exceeded/i.test(message ?? '');
};

export const isUnreachable = (error: unknown): boolean =>
  !asFailure(error).response && (asFailure(error).code === 'ERR_NETWORK' || isClientTimeout(error));

export const isBackgroundRequest = (config?: AxiosRequestConfig): boolean => {
  if (config?.background === true) return true;
  const isGet = (config?.method ?? 'get').toLowerCase() === 'get';
  return isGet && BACKGROUND_REQUEST_PATHS.some((path) => config?.url?.includes(path));
};

export const shouldFailQuietly = (error: unknown): boolean => {
  const { config, code, response } = asFailure(error);
  return (
    isBackgroundRequest(config) &&
    (isClientTimeout(error) || code === 'ERR_NETWORK' || (response?.status ?? 0) >= 500)
  );
};

/** The server gives each refusal a code; what stands in front of it doesn't, and has no say about the session. */
export const isServersRefusal = (error: unknown): boolean => {
  const { code } = (asFailure(error).response?.data ?? {}) as { code?: unknown };
  return typeof code === 'string';
};

/** Asking again later may help: no answer, too many requests, or a server in trouble. */
export const isTransientRequestFailure = (error: unknown): boolean => {
  const status = asFailure(error).response?.status;
  return !status || status === 408 || status === 429 || status >= 500;
};

/** The record as somebody else has saved it meanwhile, when that is why the server refuses to replace it. */
export const newerRecord = (error: unknown): object | null => {
  const { code, current } = (asFailure(error).response?.data ?? {}) as { code?: unknown; current?: unknown };
  return code === 'VERSION_CONFLICT' && typeof current === 'object' ? current : null;
};
