import { appUtils } from '#renderer/ui/appUtils.ts';

/** When a token ends, in seconds since the epoch; null for what isn't a token. */
export const tokenExpiry = (token: string | null): number | null => {
  if (token?.split('.').length !== 3) return null;
  try {
    const { exp } = appUtils.parseJwt(token);
    return typeof exp === 'number' ? exp : null;
  } catch {
    return null;
  }
};
