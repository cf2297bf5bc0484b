/** From the press to a session that the server has agreed to, and what it shows while somebody speaks. */
import { pause } from '#shared/pause.ts';
import { computeBilledCredits, MAX_RECORDING_SECONDS } from '#shared/speech/billing.ts';
import type { TimerBag } from '#shared/timerBag.ts';
import { getSpeechCreditSelection } from '../credits/speechCreditSource.ts';
import { tDirect } from '../foundation/translation.tsx';
import { micAdvice } from '../speech/micErrors.ts';
import { needsEnhancedModel, recordingLanguage } from '../speech/speechLanguage.ts';
import { log, type Overlay } from './overlay.ts';
import { atRest, type OverlayStore } from './overlayState.ts';
import type { Press } from './press.ts';
import type { Recorder } from './recorder.ts';
import type { ServerMessage, SpeechLink } from './speechLink.ts';
import { isStaleSessionError, type SpeechSessions } from './speechSessions.ts';
import { NETWORK_ERROR, OUT_OF_CREDITS, SWITCHED_OFF } from './transcription.ts';

/** The first recording of a microphone begins with what it takes to settle. */
const SETTLE_MS = 300;
const ACKNOWLEDGE_MS = 10_000;
const CLOCK_MS = 50;

const CREDIT_ERRORS = ['OUT_OF_CREDITS', 'INSUFFICIENT_CREDITS', 'CREDITS_EXHAUSTED'];

interface SessionStartNeeds {
  store: OverlayStore;
  sessions: SpeechSessions;
  timers: TimerBag;
  overlay: Overlay;
  recorder: Recorder;
  link: SpeechLink;
  press: Press;
  uploadAndPaste(): Promise<void>;
}

export const createSessionStart = (needs: SessionStartNeeds) => {
  const { store, sessions, timers, overlay, recorder, link, press, uploadAndPaste } = needs;

  const askForSession = (generation: number) => {
    press.payer = getSpeechCreditSelection();
    const language = recordingLanguage();
    const requestId = sessions.newResetRequest(generation);
    // Somebody else may pay now than for the last recording. The answer comes before the session's.
    link.send({ type: 'get_credits', ...press.payer });
    const payer = { ...press.payer, ...(language ? { language } : {}) };
    if (!link.send({ type: 'session_reset', requestId, ...payer })) sessions.dropResetRequest(requestId);
  };

  const failWithoutSound = (error: unknown) => {
    log(`microphone: ${error}`);
    recorder.drop();
    const advice = micAdvice(error);
    overlay.showOverlayError('MIC_ERROR', advice ? tDirect(advice) : (error as Error).message);
  };

  const startSession = async () => {
    const generation = sessions.current();
    if (!sessions.isLive(generation) || store.get().startInProgress) return;
    if (!timers.has('acknowledge'))
      timers.after('acknowledge', ACKNOWLEDGE_MS, () => {
        recorder.drop();
        overlay.showFailure(NETWORK_ERROR);
      });
    if (!link.isOpen()) {
      store.set({ startQueuedForSocket: true, isInitializing: true });
      link.connectSpeechSocket();
      return;
    }
    const isFirst = !recorder.isHearing();
    // A lesson is not told of this start.
    store.set({ ...atRest(), startInProgress: true, isInitializing: isFirst });
    /** False once the key is up, or anything else has ended this start. */
    const isWanted = () => sessions.isLive(generation) && store.get().startInProgress;
    try {
      await recorder.ready();
    } catch (error) {
      if (isWanted() && !isStaleSessionError(error)) failWithoutSound(error);
      return;
    }
    if (isFirst) await pause(SETTLE_MS);
    if (!isWanted()) return;
    store.set({ isInitializing: false, showTimer: true });
    overlay.sayOverlay(true, 'session_starting');
    askForSession(generation);
  };

  const record = (sessionId: string | null) => {
    timers.stop('acknowledge');
    overlay.updateOverlayState({
      sessionState: 'recording',
      sessionId,
      startInProgress: false,
      isInitializing: false,
      showTimer: true,
      creditsAtSessionStart: store.get().credits,
    });
    timers.every('clock', CLOCK_MS, tick);
  };

  /** The user may still be speaking, and reads why nobody listens any more. */
  const endAtLimit = (why: 'creditsExhaustedRelease' | 'maximumDurationRelease') => {
    const awaitingReleaseMessage = tDirect(`whisper.${why}`);
    store.set({ showTimer: false, statusSuppressed: false, awaitingReleaseMessage });
    void uploadAndPaste();
  };

  /** Shows what has been spoken and what it costs, and ends a recording that reaches a limit. */
  const tick = () => {
    const { sessionState, creditsAtSessionStart } = store.get();
    if (sessionState !== 'recording' || sessions.uploadInFlight()) {
      timers.stop('clock');
      return;
    }
    const recordingTime = (Date.now() - press.downAt) / 1000;
    store.set({ recordingTime });
    if (recordingTime >= MAX_RECORDING_SECONDS) {
      endAtLimit('maximumDurationRelease');
      return;
    }
    if (creditsAtSessionStart === null) return;
    const spent = computeBilledCredits(recordingTime, needsEnhancedModel(recordingLanguage()));
    const credits = Math.max(0, creditsAtSessionStart - spent);
    store.set({ credits });
    if (credits <= 0) endAtLimit('creditsExhaustedRelease');
  };

  const refuse = ({ type, code = '', message }: ServerMessage) => {
    recorder.drop();
    if (type === 'session_ended' || CREDIT_ERRORS.includes(code.toUpperCase()))
      overlay.showFailure(OUT_OF_CREDITS);
    else if (code === SWITCHED_OFF.code) overlay.showFailure(SWITCHED_OFF);
    else overlay.showOverlayError(code, message || tDirect('whisper.speechServiceUnavailable'));
  };

  return {
    startSession,
    handleServerMessage(message: ServerMessage) {
      const { type, requestId, sessionId = null, credits } = message;
      if (type === 'session_reset_ack') {
        if (sessions.claimResetReply(requestId).kind === 'accept') record(sessionId);
      } else if (type === 'error' || type === 'session_ended') {
        if (sessions.claimResetFailure(message)?.kind === 'accept') refuse(message);
        else log(`${type}: ${message.code ?? message.reason}`);
      } else if (type === 'credits' && typeof credits === 'number') {
        if (store.get().sessionState !== 'recording') store.set({ credits });
      }
    },
  };
};
