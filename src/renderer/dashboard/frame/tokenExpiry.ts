/** When a token ends, in seconds since the epoch; null for what isn't a token. */
export const tokenExpiry = (token: string | null): number | null => {
  const parts = token?.split('.') ?? [];
  if (parts.length !== 3) return null;
  try {
    const base64 = (parts[1] ?? '').replaceAll('-', '+').replaceAll('_', '/');
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
    const { exp } = JSON.parse(new TextDecoder().decode(bytes));
    return typeof exp === 'number' ? exp : null;
  } catch {
    return null;
  }
};
