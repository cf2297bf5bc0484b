/** What an earlier sign-in with Google has left: with it the next one needs no consent page. */
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';

const TOKEN = 'google_refresh_token';
const EMAIL = 'google_account_email';

export const storedGoogleKeys = () => ({
  token: authService.getLocalStorageItem(TOKEN) || '',
  email: authService.getLocalStorageItem(EMAIL) || '',
});

export const forgetGoogleKeys = (): void => {
  for (const key of [TOKEN, EMAIL]) authService.removeLocalStorageItem(key);
};

/** The token opens the account for months, so it lies here sealed, where the system can do that. */
export const keepGoogleKeys = async (token: string, email: string): Promise<void> => {
  authService.setLocalStorageItem(TOKEN, await ask('sealSecret', token, token));
  authService.setLocalStorageItem(EMAIL, email);
};

export const openGoogleToken = (stored: string): Promise<string> => ask('openSecret', stored, stored);
