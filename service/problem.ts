/** A refusal: the windows show its message to the user as it is. */
export class Problem extends Error {
  readonly status: number;
  readonly code: string;
  readonly details: Record<string, unknown>;

  constructor(status: number, code: string, message: string, details: Record<string, unknown> = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
  }
}

export const invalid = (message: string) => new Problem(400, 'INVALID_INPUT', message);
export const forbidden = (message = 'You are not allowed to do this.') =>
  new Problem(403, 'FORBIDDEN', message);
export const limitReached = (message: string) => new Problem(403, 'LIMIT_REACHED', message);
export const notFound = (message = 'This no longer exists.') => new Problem(404, 'NOT_FOUND', message);
export const conflict = (message: string) => new Problem(409, 'CONFLICT', message);
export const tooLarge = (message = 'This is more than the server takes at once.') =>
  new Problem(413, 'TOO_LARGE', message);
export const notConfigured = (message: string) => new Problem(501, 'NOT_CONFIGURED', message);
