/** What the overlay shows of its state: one thing at a time. */
import { MAX_RECORDING_SECONDS } from '#shared/speech/billing.ts';
import type { Translate } from '#shared/translate.ts';
import type { OverlayState } from './overlayState.ts';

const NEAR_LIMIT_SECONDS = 45;

export type OverlayContent =
  | { kind: 'recovery'; message: string }
  | { kind: 'error'; message: string }
  | { kind: 'processing'; message?: string; progress: string }
  | { kind: 'initializing'; message: string }
  | { kind: 'waveform'; isActive: boolean; timer: TimerRow | null };

export interface TimerRow {
  credits: string;
  time: string;
  /** Only near the limit. */
  countdown: string;
  isApproachingLimit: boolean;
}

const elapsed = (seconds: number): string => {
  const whole = String(Math.floor(seconds % 60)).padStart(2, '0');
  return `${Math.floor(seconds / 60)}:${whole}.${Math.round(seconds * 10) % 10}`;
};

const timerRow = ({ recordingTime, credits }: OverlayState): TimerRow => {
  const isApproachingLimit = recordingTime >= NEAR_LIMIT_SECONDS;
  const left = Math.max(0, Math.ceil(MAX_RECORDING_SECONDS - recordingTime));
  return {
    credits: credits === null ? '—' : credits.toFixed(2),
    time: elapsed(recordingTime),
    countdown: isApproachingLimit && left > 0 ? `⏱️ ${left}s` : '',
    isApproachingLimit,
  };
};

const progressText = ({ recordingTime }: OverlayState, t: Translate): string =>
  recordingTime > 0
    ? t('whisper.processingWithDuration', { duration: recordingTime.toFixed(1) })
    : t('whisper.processing');

export const overlayContent = (state: OverlayState, t: Translate): OverlayContent => {
  const { sessionState, wsStatus, awaitingReleaseMessage } = state;
  if (state.recoveryMode)
    return { kind: 'recovery', message: awaitingReleaseMessage || t('whisper.recoveryReconnecting') };
  if (sessionState === 'error' && state.showError && state.errorMessage)
    return { kind: 'error', message: state.errorMessage };
  if (sessionState === 'finalizing' || sessionState === 'awaiting_release') {
    const progress = progressText(state, t);
    const said = !state.statusSuppressed && awaitingReleaseMessage;
    return { kind: 'processing', progress, ...(said ? { message: said } : {}) };
  }
  if (state.isInitializing) {
    if (wsStatus === 'connected') return { kind: 'initializing', message: t('whisper.initializing') };
    const isAgain = state.hasConnectedOnce;
    return { kind: 'initializing', message: t(isAgain ? 'whisper.reconnecting' : 'whisper.connecting') };
  }
  return {
    kind: 'waveform',
    isActive: sessionState === 'recording' && state.showTimer,
    timer: state.showTimer ? timerRow(state) : null,
  };
};
