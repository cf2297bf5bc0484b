/** Tells the server of errors, when the user agrees and the error is worth it. */
import { maskErrorText } from '#shared/maskErrorText.ts';
import { errorMessage } from '#shared/plainError.ts';
import { apiClient, type Reply } from '../apiClient.ts';
import { serverAction } from '../serverAction.ts';
import type { AppThunk } from '../store.ts';
import { getTelemetryConsent } from '../telemetry/telemetryConsent.ts';

const HARMLESS_SOURCES = [
  'updater',
  'whisper-helper-exit',
  'whisper-helper-spawn-exception',
  'whisper-helper-spawn-error',
  'registerAIEnhanceTriggerKey',
];

const HARMLESS_TEXTS = [
  'ERR_TIMED_OUT',
  'ERR_NETWORK_CHANGED',
  'ERR_NETWORK_IO_SUSPENDED',
  'ERR_CONNECTION_RESET',
  'ERR_HTTP2_PROTOCOL_ERROR',
  'ERR_NAME_NOT_RESOLVED',
  'ERR_EMPTY_RESPONSE',
  'ERR_CONNECTION_CLOSED',
  'jwt:expired',
  'net::ERR_',
  'latest-mac.yml',
  'latest-windows.yml',
  'SimpleURLLoaderWrapper',
];

type Fields = Record<string, unknown>;
const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
const messageOf = (value: unknown): unknown => (isFields(value) ? value.message : undefined);

export const isHarmlessError = (report: unknown): boolean => {
  if (!isFields(report)) return false;
  const { from, error, err } = report;
  const source = String(from ?? (isFields(err) ? err.from : undefined) ?? '');
  const text = errorMessage(messageOf(error) ?? error ?? messageOf(err) ?? err ?? report.message ?? '');
  return (
    HARMLESS_SOURCES.includes(source) ||
    source.startsWith('macFocusDebug') ||
    HARMLESS_TEXTS.some((part) => text.includes(part))
  );
};

/** A failed request has its headers and its body among its fields: tokens, passwords, typed texts. */
const PRIVATE_FIELDS = /^(config|request|response|headers|data|body)$|token|password|authorization/i;
const MAX_DEPTH = 5;

export const describeError = (value: unknown, depth = 0): unknown => {
  if (typeof value === 'function') return undefined;
  if (typeof value === 'string') return maskErrorText(value);
  if (!isFields(value)) return value;
  if (depth > MAX_DEPTH) return '…';
  if (Array.isArray(value)) return value.map((item) => describeError(item, depth + 1));
  const own = Object.entries(value).filter(([name]) => !PRIVATE_FIELDS.test(name));
  const described = Object.fromEntries(own.map(([name, field]) => [name, describeError(field, depth + 1)]));
  if (!(value instanceof Error)) return described;
  const { name, message, stack, cause } = value;
  return {
    name,
    message: maskErrorText(message),
    stack: stack && maskErrorText(stack),
    ...(cause !== undefined && { cause: describeError(cause, depth + 1) }),
    ...described,
  };
};

const sendReport = serverAction('ADMIN_ADD_ERROR_MESSAGE', (error: unknown) =>
  apiClient.post('/error-messages', { value: describeError(error) }, { bookkeeping: true }),
);

/** Null: the error was skipped, or the user has not agreed. */
export const adminAddErrorMessage =
  (error: unknown): AppThunk<Promise<Reply | null | undefined>> =>
  async (dispatch) =>
    isHarmlessError(error) || getTelemetryConsent() !== 'granted' ? null : dispatch(sendReport(error));
