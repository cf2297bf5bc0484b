/** An error as plain data: the bridge between processes would lose its code and its own fields. */
export interface PlainError {
  name: string;
  message: string;
  stack?: string;
  code?: string | number;
}

export const plainError = (error: Error & { code?: string | number }): PlainError => ({
  name: error.name,
  message: error.message,
  stack: error.stack,
  code: error.code,
});

/** What an unknown thrown value says. */
export const errorMessage = (error: unknown): string => {
  if (error && typeof error === 'object' && 'message' in error) return String(error.message);
  return String(error ?? '');
};
