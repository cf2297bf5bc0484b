import { authService } from '#renderer/foundation/authService.ts';

const TRACES = [
  'hasSignedInBefore',
  'accessToken',
  'refresh_token',
  'rememberedAccount',
  'google_account_email',
  'google_refresh_token',
];

/** Somebody has signed in on this computer before. */
export const hasStoredAccount = (): boolean =>
  TRACES.some((key) => !['', 'null', 'undefined'].includes(authService.getLocalStorageItem(key) ?? ''));
