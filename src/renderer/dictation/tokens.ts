/** The overlay lives all day without a request, so its token may have run out when somebody speaks. */

import { singleFlight } from '#shared/singleFlight.ts';
import { apiClient } from '../foundation/apiClient.ts';
import { authService } from '../foundation/authService.ts';
import { tell } from '../foundation/bridge.ts';
import { asFailure } from '../foundation/requestPolicy.ts';
import { appUtils } from '../ui/appUtils.ts';

const claimsOf = (token: string | null): Record<string, unknown> => {
  try {
    return appUtils.parseJwt(token ?? '') ?? {};
  } catch {
    return {};
  }
};

/** Whose token it is; null when it can't be read. */
export const tokenUserId = (token: string | null): string | null => {
  const { id } = claimsOf(token);
  return id === undefined || id === null ? null : String(id);
};

export const hasExpired = (token: string | null): boolean => Number(claimsOf(token).exp) * 1000 <= Date.now();

interface Tokens {
  accessToken?: string;
  refresh_token?: string;
}

/**
 * A new access token, stored and handed to the other windows. Null when the server refuses, or when somebody else
 * has signed in meanwhile; a failure when it could not be asked.
 */
export const renewToken = singleFlight(async (): Promise<string | null> => {
  const userId = authService.getUserId();
  const refreshToken = authService.getLocalStorageItem('refresh_token');
  if (!refreshToken) return null;
  let tokens: Tokens | undefined;
  try {
    tokens = (await apiClient.post<{ data?: Tokens }>('/token/refresh', { refreshToken })).data?.data;
  } catch (error) {
    const status = asFailure(error).response?.status ?? 0;
    if (status >= 400 && status < 500 && status !== 429) return null;
    throw error;
  }
  const { accessToken, refresh_token } = tokens ?? {};
  if (!accessToken || !refresh_token) throw new Error('The server gave no tokens.');
  if (authService.getUserId() !== userId) return null;
  authService.setLocalStorageItem('accessToken', accessToken);
  authService.setLocalStorageItem('refresh_token', refresh_token);
  tell('tokenHandOver', { accessToken, refresh_token });
  return accessToken;
});
