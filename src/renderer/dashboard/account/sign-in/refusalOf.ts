import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import type { Id } from '#shared/records.ts';

/** What the server says to a request of the sign-in forms that it refuses. */
interface Refusal {
  status?: number;
  code?: string;
  message?: string;
  userId?: Id;
}

export const refusalOf = (error: unknown): Refusal => {
  const { status, data } = asFailure(error).response ?? {};
  const { code, message, userId } = (data ?? {}) as Refusal;
  return { status, code, userId, message: typeof message === 'string' && message ? message : undefined };
};
