/** Signing in and out, the account, and its tokens. */
import type { Id } from '#shared/records.ts';
import type { UserAccount } from '../account.ts';
import { edit, readAfterEdits } from '../accountEdits.ts';
import { actionTypes } from '../actionTypes.ts';
import { type AuthHeader, apiClient, type Query, type Reply, type Wrapped } from '../apiClient.ts';
import { authService } from '../authService.ts';
import { ask } from '../bridge.ts';
import { asFailure, HTTP_CODES, isServersRefusal, isTransientRequestFailure } from '../requestPolicy.ts';
import { serverAction } from '../serverAction.ts';
import { noteServerTime } from '../serverClock.ts';
import type { AppAction } from '../slices/slice.ts';
import type { Referral } from '../slices/usersReducer.ts';
import type { AppThunk } from '../store.ts';
import { keepUntilSent, unsentAnswers } from '../unsentAnswers.ts';

export interface Tokens {
  accessToken: string;
  refresh_token: string;
}

export interface SignInReply extends Tokens {
  user: UserAccount;
}

export interface Credentials {
  email: string;
  password: string;
  rememberMe: boolean;
}

/** A call without a place in the store; its failure goes to the caller. */
const plainCall =
  <Args extends unknown[], Body>(call: (...args: Args) => Promise<Reply<Body>>) =>
  (...args: Args): AppThunk<Promise<Reply<Body>>> =>
  () =>
    call(...args);

/** The account as the store keeps it: "system" replaced by what the system shows at the moment. */
const withPresentTheme = async (account: UserAccount): Promise<UserAccount> => {
  const isSystemTheme = account.theme === 'system';
  const theme = isSystemTheme ? await ask('getSystemTheme', undefined, 'dark' as const) : account.theme;
  return { ...account, isSystemTheme, theme };
};

/** The server gets them again; the user sees what they have answered at once. */
const withUnsentAnswers =
  (account: UserAccount): AppThunk<UserAccount> =>
  (dispatch) => {
    const unsent = unsentAnswers(account);
    if (!unsent) return account;
    void dispatch(updateUserProperty(account.id!, unsent));
    return { ...account, ...unsent };
  };

/** The window belongs to this account from now on. */
export const storeSignIn =
  ({ user: stored, accessToken, refresh_token }: SignInReply): AppThunk =>
  async (dispatch) => {
    const account = dispatch(withUnsentAnswers(stored));
    const { theme, isSystemTheme } = await withPresentTheme(account);
    const user = { ...account, isSystemTheme };
    dispatch({
      type: actionTypes.LOGIN_SUCCESS,
      payload: { user, accessToken, refresh_token, roles: user.roles, theme },
    });
    dispatch({ type: actionTypes.THEME, payload: theme });
    // The menus take it from the account at once; the window must not wait for the next start.
    if (user.language) dispatch({ type: actionTypes.SET_LOCALE, payload: user.language });
    authService.setLocalStorageItem('theme', theme);
    authService.refreshLocalStorage(user);
  };

export const login =
  (credentials: Credentials): AppThunk<Promise<Reply<Wrapped<SignInReply>>>> =>
  async (dispatch) => {
    const reply = await apiClient.post<Wrapped<SignInReply>>('/auth', credentials);
    await dispatch(storeSignIn(reply.data.data));
    return reply;
  };

export const getUser =
  (userId: Id): AppThunk<Promise<Reply<Wrapped<UserAccount>>>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes.GET_USER_REQUEST, payload: { loading: true } });
    try {
      const reply = await readAfterEdits(() =>
        apiClient.get<Wrapped<UserAccount>>(`/secured/users/${userId}`),
      );
      const account = dispatch(withUnsentAnswers(reply.data.data));
      noteServerTime(account.serverTime);
      const user = await withPresentTheme(account);
      dispatch({ type: actionTypes.GET_USER_SUCCESS, payload: { ...reply.data, data: user } });
      dispatch({ type: actionTypes.THEME, payload: user.theme });
      if (user.language) dispatch({ type: actionTypes.SET_LOCALE, payload: user.language });
      authService.refreshLocalStorage(account);
      return reply;
    } catch (error) {
      dispatch({ type: actionTypes.GET_USER_ERROR, payload: { loading: false } });
      throw error;
    }
  };

export const isRefreshTransientFailure = isTransientRequestFailure;

/**
 * Three outcomes: the reply with new tokens; nothing, when the server refuses the refresh token; a failure
 * marked `refreshTransient`, when it could not be asked. Storing the tokens is the caller's task.
 */
export const refreshUserTokens =
  (refreshToken: string | null): AppThunk<Promise<Reply<Wrapped<Partial<Tokens>>> | undefined>> =>
  async (dispatch) => {
    dispatch({ type: actionTypes.REFRESH_USER_TOKENS_REQUEST, payload: { loading: true } });
    try {
      const reply = await apiClient.post<Wrapped<Partial<Tokens>>>('/token/refresh', { refreshToken });
      dispatch({ type: actionTypes.REFRESH_USER_TOKENS_SUCCESS, payload: reply.data });
      return reply;
    } catch (error) {
      dispatch({ type: actionTypes.REFRESH_USER_TOKENS_ERROR, payload: { loading: false } });
      if (!isRefreshTransientFailure(error) && isServersRefusal(error)) return undefined;
      const failure = error instanceof Error ? error : new Error('Refresh could not be answered');
      throw Object.assign(failure, { refreshTransient: true });
    }
  };

export const refreshInitTokens = (): AppAction => ({
  type: actionTypes.REFRESH_USER_TOKENS_SUCCESS,
  payload: {
    token: authService.getLocalStorageItem('accessToken'),
    refresh_token: authService.getLocalStorageItem('refresh_token'),
  },
});

export const createUser =
  (form: object): AppThunk =>
  async (dispatch) => {
    const reply = await apiClient.post('/users', form);
    dispatch({ type: actionTypes.CREATE_USER, payload: reply.data });
  };

export const forgotPassword =
  (form: { email: string }): AppThunk =>
  async (dispatch) => {
    const reply = await apiClient.post('/users/forgot-password', form);
    dispatch({ type: actionTypes.FORGOT_PASSWORD_SUCCESS, payload: reply.data });
  };

export const changePassword = plainCall((form: object) =>
  apiClient.put('/secured/users/change-password', form),
);

interface ServerOffers {
  google?: boolean;
  mail?: boolean;
  ai?: boolean;
  /** Somebody answers tickets. */
  support?: boolean;
}
/** What the server has besides passwords; one that doesn't know the question is taken to have all. */
export const getServerOffers = plainCall(() =>
  apiClient.get<Wrapped<ServerOffers>>('/auth/offers', undefined, { bookkeeping: true }),
);
export const getGoogleOAuthUrl = plainCall(() =>
  apiClient.get<Wrapped<{ authUrl: string }>>('/auth/google/url'),
);
export const googleOAuthCallback = plainCall((code: string) =>
  apiClient.post<Wrapped<SignInReply | { requiresPassword: true; email: string; googleToken: string }>>(
    '/auth/google/callback',
    { code },
  ),
);
export const linkGoogleAccount = plainCall((email: string, password: string, googleToken: string) =>
  apiClient.post<Wrapped<SignInReply>>('/auth/google/link', { email, password, googleToken }),
);
export const googleSilentLogin = plainCall((googleRefreshToken: string) =>
  apiClient.post<Wrapped<SignInReply>>('/auth/google/silent-login', { googleRefreshToken }),
);

type ResentMail = Wrapped<{ sent?: boolean }> & { message?: string };

const resendTo = (userId: Id) => apiClient.post<ResentMail>('/users/resend-activate-account', { id: userId });

export const resendActivationEmail = plainCall(resendTo);

/** A server that doesn't know the account's own call is asked through the public one. */
export const resendOwnActivationEmail = plainCall(async (userId?: Id) => {
  try {
    return await apiClient.post<ResentMail>(
      '/secured/users/resend-activate-account',
      {},
      { bookkeeping: true },
    );
  } catch (error) {
    if (userId && asFailure(error).response?.status === HTTP_CODES.NOT_FOUND) return resendTo(userId);
    throw error;
  }
});

export const updateUserProperty = serverAction(
  'UPDATE_USER_PROP',
  (userId: Id, properties: UserAccount) =>
    keepUntilSent(
      userId,
      properties,
      edit(apiClient.patch<Wrapped<UserAccount>>(`/secured/users/${userId}`, properties)),
    ),
  { loading: 'userPropertyLoader' },
);

export const deleteOwnUser = serverAction(
  'DELETE_OWN_USER',
  (form: { id: Id; [field: string]: unknown }) =>
    apiClient.post(`/secured/users/delete-own/${form.id}`, form),
  { loading: 'deleteUserLoader' },
);

export const editOwnCompany = serverAction('PUT_OWN_COMPANY', (companyId: Id, details: object) =>
  apiClient.put<Wrapped<{ updatedAt: string }>>(`/secured/update-own-company/${companyId}`, details),
);

/** The token is given: by then it is no longer stored. */
export const logout = serverAction('LOGOUT', (session: ReturnType<typeof AuthHeader>) =>
  apiClient.post('/secured/logout', undefined, { headers: session }),
);

/** Sent as the computer falls asleep: nobody is there to read of a failure. */
export const removeUserSSE = serverAction('REMOVE_USER_SSE', () =>
  apiClient.post('/secured/remove-user-sse', undefined, { background: true }),
);

export const sendReferralInvitation = serverAction('SEND_REFERRAL_INVITATION', (form: object) =>
  apiClient.post('/secured/referrals', form),
);
export const getReferrals = serverAction('GET_REFERRALS', (query: Query) =>
  apiClient.get<Wrapped<Referral[]>>('/secured/referrals', query),
);
export const deleteReferral = serverAction('DELETE_REFERRAL', (referralId: Id) =>
  apiClient.deleteMethod(`/secured/referrals/${referralId}`),
);
export const resetReferrals = (): AppAction => ({ type: actionTypes.RESET_REFERRALS });

/** Asks the dashboard's header to open its event stream again. */
export const pingSSEConnect = (): AppAction => ({ type: actionTypes.PING_SSE_CONNECT });
