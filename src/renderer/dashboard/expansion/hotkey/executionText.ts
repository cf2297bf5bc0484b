/** What the user reads about a snippet that a hotkey asked for. */
import { AUTH_API_ERROR_CODE, HTTP_CODES } from '#renderer/foundation/requestPolicy.ts';
import type { TextKey } from '#shared/translationTable.ts';
import type { ResourceExecutionResult } from './executeResourceByUser.ts';

export interface LibraryGlance {
  isEmpty: boolean;
  /** The first few triggers. */
  keys: string;
}

export const isSignInFailure = (code: unknown): boolean =>
  code === AUTH_API_ERROR_CODE.INVALID_TOKEN || code === AUTH_API_ERROR_CODE.EXPIRED_TOKEN;

/** A key of the texts, and what to fill into it. */
export const executionText = (
  result: ResourceExecutionResult,
  library: LibraryGlance | null,
): [key: TextKey, values?: Record<string, string>] => {
  const { status, httpStatus, errorCode, errorReason, resources } = result;
  if (status === 'success') return ['common.snippetExecutedSuccess'];
  const isRefused = httpStatus === HTTP_CODES.UNAUTHORIZED || httpStatus === HTTP_CODES.FORBIDDEN;
  if (isSignInFailure(errorCode) || isRefused) return ['whisper.snippetExecuteAuthExpired'];
  if (httpStatus === HTTP_CODES.TOO_MANY_REQUESTS) return ['whisper.snippetExecuteRateLimit'];
  if (httpStatus === HTTP_CODES.NOT_FOUND) {
    if (library?.isEmpty) return ['whisper.noSnippetsYetCreateFirst'];
    if (!library?.keys) return ['whisper.snippetDoesNotExist'];
    const { keys } = library;
    const typed = resources?.[0]?.key;
    // A word that may be a password is never named.
    return typed
      ? ['whisper.snippetNotYoursSuggest', { typed, keys }]
      : ['whisper.snippetUnknownSuggest', { keys }];
  }
  if (errorReason === 'offline-late') return ['whisper.snippetExecuteOfflineRetry'];
  return [httpStatus ? 'whisper.snippetExecuteError' : 'whisper.snippetExecuteNetworkError'];
};
