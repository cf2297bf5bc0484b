const PASSING = [
  'ERR_NETWORK_IO_SUSPENDED',
  'ERR_INTERNET_DISCONNECTED',
  'ERR_NETWORK_CHANGED',
  'ERR_CONNECTION_RESET',
  'ERR_CONNECTION_CLOSED',
  'ERR_EMPTY_RESPONSE',
  'ERR_TIMED_OUT',
  'net::ERR_',
  // The feed's own ticket has run out; the next check gets a new one.
  'jwt:expired',
];

export const errorText = (error: unknown): string =>
  error instanceof Error ? (error.stack ?? error.message) : String(error);

/** Trouble with the network, after which the next check may well succeed. */
export const isTransientNetworkError = (error: unknown): boolean => {
  const { code = '', message = '' } = (error ?? {}) as { code?: unknown; message?: unknown };
  const text = `${errorText(error)} ${message} ${code}`;
  return PASSING.some((sign) => text.includes(sign));
};
