import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import { errorMessage, plainError } from '#shared/plainError.ts';
import type { MainErrorReport } from '#shared/records.ts';
import { sendDebugLine } from './sendDebugLine.ts';

const log = logger('mainError');

const HARMLESS_SOURCES = new Set([
  'updater',
  'whisper-helper-exit',
  'whisper-helper-spawn-exception',
  'whisper-helper-spawn-error',
  'registerAIEnhanceTriggerKey',
]);

/** A rejection that says only that the network is away. */
const HARMLESS_REJECTIONS = [
  'ERR_TIMED_OUT',
  'ERR_NETWORK_CHANGED',
  'ERR_NETWORK_IO_SUSPENDED',
  'ERR_INTERNET_DISCONNECTED',
  'ERR_CONNECTION_RESET',
  'ERR_CONNECTION_CLOSED',
  'ERR_HTTP2_PROTOCOL_ERROR',
  'ERR_HTTP2_SERVER_REFUSED_STREAM',
  'ERR_NAME_NOT_RESOLVED',
  'jwt:expired',
  'net::ERR_',
];

const sourceOf = ({ from, err }: MainErrorReport): string => {
  if (from) return from;
  const inner = err && typeof err === 'object' && 'from' in err ? err.from : undefined;
  return typeof inner === 'string' ? inner : '';
};

const isHarmless = (source: string, message: string): boolean =>
  HARMLESS_SOURCES.has(source) ||
  source.startsWith('macFocusDebug') ||
  (source === 'unhandledRejection' && HARMLESS_REJECTIONS.some((text) => message.includes(text)));

const plain = (value: unknown): unknown => (value instanceof Error ? plainError(value) : value);

/** Logs the error and, unless it is of a harmless kind, hands it to the main window, which reports it. */
export const reportMainError = (report: MainErrorReport): void => {
  try {
    const source = sourceOf(report);
    const message = errorMessage(report.error ?? report.err);
    if (isHarmless(source, message)) {
      log.info('Non-serious (not sent to UI)', source || 'unknown', message);
      return;
    }
    log.error(source || 'unknown', report.error ?? report.err, report.metadata ?? '');
    const meta = report.metadata ? ` | meta=${JSON.stringify(report.metadata)}` : '';
    sendDebugLine(`[mainError] from=${source || 'unknown'} msg=${message}${meta}`);
    notify('MainWindow', 'MainErrorReport', {
      ...report,
      ...('error' in report && { error: plain(report.error) }),
      ...('err' in report && { err: plain(report.err) }),
    });
  } catch (failure) {
    log.warn('could not be reported:', failure);
  }
};
