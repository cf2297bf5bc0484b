/** Tells the server of errors, when the user agrees and the error is worth it. */
import { describeError } from '#shared/describeError.ts';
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

const sendReport = serverAction('ADMIN_ADD_ERROR_MESSAGE', (error: unknown) =>
  apiClient.post('/error-messages', { value: describeError(error) }, { bookkeeping: true }),
);

/** Null: the error was skipped, or the user has not agreed. */
export const adminAddErrorMessage =
  (error: unknown): AppThunk<Promise<Reply | null | undefined>> =>
  async (dispatch) =>
    isHarmlessError(error) || getTelemetryConsent() !== 'granted' ? null : dispatch(sendReport(error));
