/** Installs a window's request and response rules on its client for the service. */
import type { AxiosResponse, InternalAxiosRequestConfig } from 'axios';
import { singleFlight } from '#shared/singleFlight.ts';
import { staticT } from '#shared/translate.ts';
import { refreshUserTokens, type Tokens } from '../actions/authActions.ts';
import { setSnackbarMessage } from '../actions/setSnackbarMessage.ts';
import { httpClient } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { isCutOff } from '../isCutOff.ts';
import { asFailure, type RequestFailure } from '../requestPolicy.ts';
import type { WindowStore } from '../store.ts';
import { activeLocale } from '../translation.tsx';
import { type Circumstances, failureReaction } from './failureReaction.ts';
import { refuseForeignAnswers } from './refuseForeignAnswers.ts';
import { requestHeaders, type SystemFacts } from './requestHeaders.ts';
import { translateAnswer } from './serverWords.ts';

export interface WindowRules {
  window: Circumstances['window'];
  store: WindowStore;
  /** Runs before a request leaves. */
  beforeRequest?(config: InternalAxiosRequestConfig): Promise<void>;
  systemFacts?: SystemFacts;
  /** The server's words for the user; an empty text closes the snackbar. */
  serverMessage(failure: RequestFailure): string;
  onNewTokens(tokens: Tokens): void;
  /** The server has ended the session. */
  endSession(): unknown;
  /** The refresh token is refused, or the account is gone: there is nothing left to say. */
  leave(failure?: RequestFailure): unknown;
}

const REFUSED = 'Refresh token failed';

type Body = { accessToken?: string } | undefined;

const readBody = (data: unknown): Body => {
  try {
    return typeof data === 'string' ? JSON.parse(data) : (data as Body);
  } catch {
    return undefined;
  }
};

/** Some requests carry their token in the body; repeated as they are, they would bring the old one again. */
const withTokenInBody = (data: unknown, accessToken: string): unknown => {
  const body = readBody(data);
  if (!body?.accessToken) return data;
  const renewed = { ...body, accessToken };
  return typeof data === 'string' ? JSON.stringify(renewed) : renewed;
};

const tokenOf = (config: RequestFailure['config']): string | undefined =>
  String(config?.headers?.Authorization ?? '').replace(/^Bearer /, '') || readBody(config?.data)?.accessToken;

export const installRules = (rules: WindowRules): void => {
  const { store } = rules;
  const locale = () => activeLocale(store.getState());
  const say = (message: string) => store.dispatch(setSnackbarMessage(message, 'error'));

  /** However many requests wait for it, there is one refresh at a time. */
  const refreshTokens = singleFlight(async (): Promise<string> => {
    const userId = authService.getUserId();
    const reply = await store.dispatch(refreshUserTokens(authService.getLocalStorageItem('refresh_token')));
    // Signed out meanwhile, or another account has signed in: these tokens are nobody's.
    if (authService.getUserId() !== userId) throw new Error(REFUSED);
    if (!reply) {
      void rules.leave();
      throw new Error(REFUSED);
    }
    const { accessToken, refresh_token } = reply.data?.data ?? {};
    if (!accessToken || !refresh_token) throw new Error('Invalid refresh response');
    authService.setLocalStorageItem('accessToken', accessToken);
    authService.setLocalStorageItem('refresh_token', refresh_token);
    rules.onNewTokens({ accessToken, refresh_token });
    return accessToken;
  });

  const refreshAndRepeat = async ({ config }: RequestFailure) => {
    // An answer that comes late may be about a token that has been renewed meanwhile.
    const sent = tokenOf(config);
    const stored = authService.userIsAuthenticated();
    const isRenewed = sent !== undefined && stored !== null && stored !== sent;
    const accessToken = isRenewed ? stored : await refreshTokens();
    const data = withTokenInBody(config?.data, accessToken);
    return httpClient.request({ ...config, data, _retry: !isRenewed });
  };

  const speak = (failure: RequestFailure, what: string | undefined): void => {
    if (what === 'server') say(rules.serverMessage(failure));
    if (what === 'error') say(staticT(locale(), 'header.genericServerError'));
    if (what === 'maintenance') say(staticT(locale(), 'header.serverMaintenance'));
    if (what === 'offline') say(staticT(locale(), 'onlineStatus.offline'));
    if (what === 'sessionOver') say(staticT(locale(), 'header.sessionExpiredPleaseLogin'));
    if (what === 'unresolvedTrigger') {
      const { message } = (failure.response?.data ?? {}) as { message?: { message?: string } };
      if (message?.message) say(message.message);
    }
  };

  httpClient.interceptors.request.use(async (config) => {
    await rules.beforeRequest?.(config);
    const headers = requestHeaders(config.url ?? '', locale(), rules.systemFacts);
    for (const [name, value] of Object.entries(headers)) config.headers.set(name, value);
    return config;
  });

  // Before the others: they read only what the server itself has said.
  refuseForeignAnswers(httpClient);
  const translate = (response: AxiosResponse) => {
    translateAnswer(response.data, locale());
    return response;
  };
  httpClient.interceptors.response.use(translate, async (error: unknown) => {
    const failure = asFailure(error);
    // Here once for the snackbar and for every form that shows the server's words by itself.
    translateAnswer(failure.response?.data, locale());
    const reaction = failureReaction(failure, {
      window: rules.window,
      signingOut: authService.isSigningOut(),
      dialogOpen: store.getState().modalReducer.opened,
      offline: isCutOff(),
      userId: authService.getUserId(),
    });
    if (reaction.quiet) {
      const reason = failure.response?.status ?? failure.code;
      console.warn('[api] background request failed quietly', failure.config?.url, reason);
    }
    speak(failure, reaction.say);
    if (reaction.next === 'refresh') return refreshAndRepeat(failure);
    if (reaction.next === 'endSession') void rules.endSession();
    if (reaction.next === 'accountGone') void rules.leave(failure);
    throw error;
  });
};
