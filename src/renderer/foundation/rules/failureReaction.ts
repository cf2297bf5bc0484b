/** What a window does about a failed request: pure, so that every case stands in a table. */
import {
  AUTH_API_ERROR_CODE as CODE,
  HTTP_CODES as HTTP,
  isBackgroundRequest,
  isClientTimeout,
  isServersRefusal,
  type RequestFailure,
  shouldFailQuietly,
} from '../requestPolicy.ts';

export interface Reaction {
  /** The server's own words, or one of the window's texts. */
  say?: 'server' | 'error' | 'maintenance' | 'offline' | 'unresolvedTrigger' | 'sessionOver';
  next?: 'refresh' | 'endSession' | 'accountGone';
  /** Nobody hears of it but the log. */
  quiet?: true;
}

export interface Circumstances {
  window: 'dashboard' | 'secondary';
  signingOut: boolean;
  /** A dialog keeps the page from starting anew, and its user may still try to save. */
  dialogOpen: boolean;
  offline: boolean;
  userId: string | null;
}

/** Here a 401 means a wrong password or token in the form, not the session. */
const isSignInRequest = (url: string): boolean =>
  /\/auth(\/google\/(callback|link|silent-login))?$/.test(url) ||
  /\/token\/refresh|\/users\/forgot-password/.test(url);

const SESSION_OVER: unknown[] = [CODE.NO_TOKEN, CODE.ACCOUNT_BANNED, CODE.SESSION_INVALIDATED];
const TOKEN_TO_RENEW: unknown[] = [CODE.EXPIRED_TOKEN, CODE.INVALID_TOKEN, CODE.TOKEN_ERROR];

/** The connection broke or the computer slept: nothing that the service could mend. */
const PASSING_FAULTS =
  /ERR_(TIMED_OUT|NETWORK_CHANGED|NETWORK_IO_SUSPENDED|CONNECTION_RESET|INTERNET_DISCONNECTED|NAME_NOT_RESOLVED)/;

const isPassingFault = ({ message, cause }: RequestFailure): boolean => {
  const { message: causeMessage, code } = (cause ?? {}) as RequestFailure;
  return PASSING_FAULTS.test(message || causeMessage || String(code ?? ''));
};

const reactTo401 = (failure: RequestFailure, url: string, code: unknown): Reaction => {
  if (isSignInRequest(url)) return { say: 'server' };
  if (SESSION_OVER.includes(code)) return { next: 'endSession' };
  if (TOKEN_TO_RENEW.includes(code) && !failure.config?._retry) return { next: 'refresh' };
  return { say: 'server' };
};

const reactToOther = (
  failure: RequestFailure,
  code: unknown,
  { offline, isDashboard }: { offline: boolean; isDashboard: boolean },
): Reaction => {
  if (shouldFailQuietly(failure)) return { quiet: true };
  // Whoever cancels a request knows it.
  if (failure.code === 'ERR_CANCELED') return {};
  if (isClientTimeout(failure)) return { say: 'error' };
  // The error itself has only English words for it.
  if (failure.code === 'ERR_NETWORK' && offline && isDashboard) return { say: 'offline' };
  if (failure.code === 'ERR_NETWORK' && !offline && !isPassingFault(failure)) return { say: 'maintenance' };
  return code === CODE.EXPIRED_TOKEN || failure.response?.status === 304 ? {} : { say: 'server' };
};

export const failureReaction = (
  failure: RequestFailure,
  { window, signingOut, dialogOpen, offline, userId }: Circumstances,
): Reaction => {
  const isDashboard = window === 'dashboard';
  const status = failure.response?.status;
  const url = failure.config?.url ?? '';
  const code = (failure.response?.data as { code?: unknown } | undefined)?.code;
  const other = () => reactToOther(failure, code, { offline, isDashboard });

  if (failure.config?.bookkeeping && status !== HTTP.UNAUTHORIZED) return {};
  switch (status) {
    case HTTP.BAD_REQUEST:
      return { say: 'server' };
    case HTTP.UNAUTHORIZED:
      if (!isDashboard || !signingOut) return reactTo401(failure, url, code);
      return dialogOpen && !isBackgroundRequest(failure.config) && !failure.config?.bookkeeping
        ? { say: 'sessionOver' }
        : {};
    case HTTP.FORBIDDEN:
      return isDashboard && url.includes('/resources/sync') ? {} : { say: 'server' };
    case HTTP.NOT_FOUND: {
      if (url.includes('execute-resource')) return { say: 'unresolvedTrigger' };
      // Only the user's own record: any other 404 below this path is about something else.
      const isOwnRecord =
        userId && isServersRefusal(failure) && url.split('?')[0]?.endsWith(`/api/v1/secured/users/${userId}`);
      return { say: 'server', ...(isOwnRecord && { next: 'accountGone' as const }) };
    }
    case HTTP.TOO_MANY_REQUESTS:
      return isDashboard ? { say: 'server' } : other();
    case HTTP.INTERNAL_SERVER_ERROR:
      if (!isDashboard) return {};
      return shouldFailQuietly(failure) ? { quiet: true } : { say: 'maintenance' };
    case HTTP.SERVICE_NOT_AVAILABLE:
      if (!isDashboard) return other();
      return shouldFailQuietly(failure) ? { quiet: true } : { say: 'maintenance' };
    default:
      return other();
  }
};
