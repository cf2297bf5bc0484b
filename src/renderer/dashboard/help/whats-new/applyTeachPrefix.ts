const PREFIX_TOKEN = /\{\{\s*prefix\s*\}\}/g;

/** Notes speak of triggers with the sign that this user types before them. */
export const applyTeachPrefix = (text: string | null | undefined, prefix: string | null): string =>
  (text ?? '').replace(PREFIX_TOKEN, () => prefix ?? '');
