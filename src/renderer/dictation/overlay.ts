/** What happens to the overlay as a whole: it shows errors and notices, comes to rest, and hides. */
import type { TutorialSpeechContext } from '#shared/records.ts';
import type { TimerBag } from '#shared/timerBag.ts';
import { ask, tell } from '../foundation/bridge.ts';
import { tDirect } from '../foundation/translation.tsx';
import { atRest, type InlineNotice, type OverlayState, type OverlayStore } from './overlayState.ts';
import { appOs, appVersion } from './speechAddress.ts';
import type { SpeechSessions } from './speechSessions.ts';
import type { Failure } from './transcription.ts';

const SIZE = { width: 250, height: 90 };
const ERROR_MS = 5000;
const SHORT_ERROR_MS = 2500;
const SAFETY_MS = 75_000;

/** Nothing that the user could do about these: they pass sooner. */
const SHORT_ERRORS = [
  'OPENAI_DISCONNECTED',
  'OPENAI_CONNECTION_FAILED',
  'NETWORK_ERROR',
  'TRANSCRIPTION_FAILED',
  'TRANSCRIPTION_ERROR',
  'SERVER_ERROR',
];
/** Errors that the system tells as well, for those who look elsewhere. */
const NOTIFIED_ERRORS = [
  'SERVER_ERROR',
  'TRANSCRIPTION_FAILED',
  'NETWORK_ERROR',
  'CREDITS_EXHAUSTED',
  'OPENAI_CONNECTION_FAILED',
  'OPENAI_DISCONNECTED',
];

/** The timers of one session; a notice may outlast it. */
const SESSION_TIMERS = ['clock', 'hideError', 'start', 'acknowledge', 'safety', 'announce'];

export const log = (line: string) => void ask('mirrorPageLog', `[WHISPER] ${line}`);

export const reportTutorial = (context: TutorialSpeechContext | null, state: string, more: object = {}) => {
  if (context) tell('reportTutorialSpeechState', { context, state, ...more });
};

export interface OverlayNeeds {
  store: OverlayStore;
  sessions: SpeechSessions;
  timers: TimerBag;
  /** Sends a message to the speech service; false while there is no line. */
  say(message: object): boolean;
}

export type Overlay = ReturnType<typeof createOverlay>;

export const createOverlay = ({ store, sessions, timers, say }: OverlayNeeds) => {
  const updateOverlayState = (change: Partial<OverlayState>) => {
    store.set(change);
    const { sessionState, errorMessage, errorCode } = change;
    if (!sessionState) return;
    reportTutorial(sessions.tutorialFor(), sessionState, {
      ...(errorMessage ? { message: errorMessage } : {}),
      ...(errorCode ? { code: errorCode } : {}),
    });
    // Whatever happens to an upload, the overlay does not stay for ever.
    const waits = sessionState === 'finalizing' || sessionState === 'awaiting_release';
    if (!waits || store.get().recoveryMode) timers.stop('safety');
    else timers.after('safety', SAFETY_MS, timedOut);
  };

  const timedOut = () => {
    const body = tDirect('whisperWindow.speechTimeout');
    void ask('showPlainNotification', { title: 'Tandrivel Raradi', body });
    showOverlayError('PROCESSING_TIMEOUT', tDirect('whisperWindow.processingTimeout'));
  };

  const sayOverlay = (open: boolean, reason: string): boolean =>
    say({
      type: 'overlay_status',
      overlay_open: open,
      reason,
      app_version: appVersion(),
      app_os: appOs(),
    });

  /** Whatever was on its way to a session is no longer wanted; a notice would cover what there is to say next. */
  const forgetStart = () => {
    timers.stop('start');
    timers.stop('acknowledge');
    timers.stop('notice');
    sessions.dropAllResetRequests();
    store.set({
      startInProgress: false,
      startQueuedForSocket: false,
      isInitializing: false,
      inlineNotice: null,
    });
  };

  const rest = () => {
    for (const name of SESSION_TIMERS) timers.stop(name);
    forgetStart();
    updateOverlayState(atRest());
  };

  const hideOverlay = (reason = 'overlay_closed') => {
    sayOverlay(false, reason);
    rest();
    tell('setWhisperOverlaySize', SIZE);
    void ask('dismissWhisperOverlay');
  };

  const showOverlayError = (code: string, message: string) => {
    if (store.get().sessionState === 'recording') {
      log(`not shown while recording: ${code}`);
      return;
    }
    forgetStart();
    if (NOTIFIED_ERRORS.includes(code)) {
      const title = tDirect('whisper.speechErrorNotificationTitle');
      void ask('showPlainNotification', { title, body: message });
    }
    updateOverlayState({
      sessionState: 'error',
      errorCode: code,
      errorMessage: message,
      showError: true,
      showTimer: false,
      statusSuppressed: false,
      recoveryMode: false,
    });
    tell('setWhisperOverlaySize', SIZE);
    timers.after('hideError', SHORT_ERRORS.includes(code) ? SHORT_ERROR_MS : ERROR_MS, () => {
      if (store.get().sessionState === 'error') hideOverlay('error_timeout');
    });
  };

  return {
    updateOverlayState,
    sayOverlay,
    forgetStart,
    rest,
    hideOverlay,
    showOverlayError,
    showFailure: ({ code, text }: Failure) => showOverlayError(code, tDirect(text)),
    showNotice(inlineNotice: InlineNotice, ms: number, then?: () => void) {
      store.set({ inlineNotice });
      timers.after('notice', ms, () => {
        store.set({ inlineNotice: null });
        then?.();
      });
    },
  };
};
