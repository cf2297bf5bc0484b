/**
 * The dictation overlay's mind: it turns the main process's word of the key into recordings, and those into text.
 * It lives as long as its window; the view only draws its state.
 */
import type { NoticePayload } from '#shared/messages.ts';
import { pause } from '#shared/pause.ts';
import type { TutorialSpeechContext } from '#shared/records.ts';
import { computeBilledCredits, MAX_RECORDING_SECONDS } from '#shared/speech/billing.ts';
import { timerBag } from '#shared/timerBag.ts';
import { addResultHistoryEntry } from '../ai/resultHistory.ts';
import {
  getSpeechCreditSelection,
  setSpeechCreditSelection,
  speechCreditCacheKey,
  speechIdentity,
} from '../credits/speechCreditSource.ts';
import { authService } from '../foundation/authService.ts';
import { ask, listen, request, tell } from '../foundation/bridge.ts';
import { tDirect } from '../foundation/translation.tsx';
import { needsEnhancedModel, recordingLanguage } from '../speech/speechLanguage.ts';
import { createAudioGraph } from './audio/audioGraph.ts';
import type { Media } from './audio/media.ts';
import { micAdvice } from './audio/micErrors.ts';
import { type AudioVizMode, atRest, createOverlayStore, type OverlayState } from './overlayState.ts';
import type { TranscribeResult } from './postTranscribe.ts';
import { createRecorder } from './recorder.ts';
import { appOs, appVersion, buildSpeechSocketUrl } from './speechAddress.ts';
import { createSpeechLink, type ServerMessage } from './speechLink.ts';
import { createSpeechSessions, isStaleSessionError } from './speechSessions.ts';
import { renewToken } from './tokens.ts';
import {
  billedLength,
  type Failure,
  failureOf,
  holdsSpeech,
  NETWORK_ERROR,
  NO_SPEECH,
  OUT_OF_CREDITS,
  transcribe,
} from './transcription.ts';

const SIZE = { width: 250, height: 90 };

/** A shorter press is a slip: it opens no session. */
const START_DELAY_MS = 250;
const SETTLE_MS = 300;
const ACKNOWLEDGE_MS = 10_000;
const SHOW_RESET_MS = 50;
const ANNOUNCE_MS = 100;
const ANNOUNCE_TRIES = 50;
const CLOCK_MS = 50;
const TAP_NOTICE_MS = 1800;
const QUIET_NOTICE_MS = 3000;
const QUIET_FRAMES = 180;
const ERROR_MS = 5000;
const SHORT_ERROR_MS = 2500;
const SAFETY_MS = 75_000;
const SHORTEST_SECONDS = 0.1;

/** Nothing that the user could do about these: they pass sooner. */
const SHORT_ERRORS = [
  'OPENAI_DISCONNECTED',
  'OPENAI_CONNECTION_FAILED',
  'NETWORK_ERROR',
  'TRANSCRIPTION_FAILED',
  'TRANSCRIPTION_ERROR',
  'SERVER_ERROR',
];
/** Told by the system as well, for those who look elsewhere. */
const NOTIFIED_ERRORS = [
  'SERVER_ERROR',
  'TRANSCRIPTION_FAILED',
  'NETWORK_ERROR',
  'CREDITS_EXHAUSTED',
  'OPENAI_CONNECTION_FAILED',
  'OPENAI_DISCONNECTED',
];
const CREDIT_ERRORS = ['OUT_OF_CREDITS', 'INSUFFICIENT_CREDITS', 'CREDITS_EXHAUSTED'];

export interface DictationNeeds {
  media: Media;
  openSocket?(address: string, protocols: string[]): WebSocket;
}

const log = (line: string) => void ask('mirrorPageLog', `[WHISPER] ${line}`);

const cachedCredits = (): number | null => {
  const stored = authService.getLocalStorageItem(speechCreditCacheKey());
  return stored && Number.isFinite(Number(stored)) ? Number(stored) : null;
};
const storedVizMode = (): AudioVizMode =>
  authService.getLocalStorageItem('audioVizMode') === 'circular' ? 'circular' : 'bars';

export type Dictation = ReturnType<typeof createDictation>;

export const createDictation = ({
  media,
  openSocket = (address, protocols) => new WebSocket(address, protocols),
}: DictationNeeds) => {
  const store = createOverlayStore({ credits: cachedCredits(), audioVizMode: storedVizMode() });
  const sessions = createSpeechSessions();
  const timers = timerBag();

  let creditSelection = getSpeechCreditSelection();
  let pttHeld = false;
  let pttDownAt = 0;
  let lastHoldDurationMs = 0;
  /** The start waits for the line. */
  let startQueuedForSocket = false;
  /** Settles when the microphone of this press is heard. */
  let microphone: Promise<void> = Promise.resolve();
  let upload: AbortController | null = null;
  /** The user closed a broken session while nobody could be told. */
  let cancellationToTell = false;
  let lastPastedGeneration = -1;

  const audio = createAudioGraph({
    media,
    sessions,
    onSamples: (samples) => recorder.hear(samples),
    onAnalyser: (analyser) => store.set({ analyser }),
    log,
  });
  const recorder = createRecorder(audio);

  const link = createSpeechLink({
    openSocket,
    address: () => buildSpeechSocketUrl(log),
    readToken: () => authService.getLocalStorageItem('accessToken'),
    renewToken,
    onStatus: (wsStatus) => store.set({ wsStatus }),
    report: (status) => tell('reportSpeechLinkStatus', status),
    onOpen: () => linkOpened(),
    onMessage: (message) => handleServerMessage(message),
    onLost: () => linkLost(),
    log,
  });

  const reportTutorial = (context: TutorialSpeechContext | null, state: string, more: object = {}) => {
    if (context) tell('reportTutorialSpeechState', { context, state, ...more });
  };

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

  const sayOverlay = (open: boolean, reason: string) =>
    link.send({
      type: 'overlay_status',
      overlay_open: open,
      reason,
      app_version: appVersion(),
      app_os: appOs(),
    });

  const stopSessionTimers = () => {
    for (const name of ['clock', 'hideError', 'start', 'acknowledge', 'safety', 'tapNotice', 'announce'])
      timers.stop(name);
  };

  /** Whatever was on its way to a session is no longer wanted. */
  const forgetStart = () => {
    timers.stop('start');
    timers.stop('acknowledge');
    startQueuedForSocket = false;
    sessions.dropAllResetRequests();
    store.set({ startInProgress: false, isInitializing: false });
  };

  const rest = () => {
    stopSessionTimers();
    forgetStart();
    updateOverlayState(atRest());
  };

  const hideOverlay = (reason = 'overlay_closed') => {
    store.set({ inlineNotice: null });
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
  const showFailure = ({ code, text }: Failure) => showOverlayError(code, tDirect(text));

  const showNotice = (
    inlineNotice: NonNullable<OverlayState['inlineNotice']>,
    ms: number,
    then?: () => void,
  ) => {
    store.set({ inlineNotice });
    timers.after('notice', ms, () => {
      store.set({ inlineNotice: null });
      then?.();
    });
  };

  // The press

  const isBusy = () => {
    const { sessionState, startInProgress, recoveryMode } = store.get();
    return (
      recoveryMode ||
      startInProgress ||
      sessions.uploadInFlight() ||
      sessionState === 'finalizing' ||
      sessionState === 'recording'
    );
  };

  const resetOverlayOnShow = () => {
    if (timers.has('showReset')) return;
    timers.after('showReset', SHOW_RESET_MS, () => {});
    // The text of the last recording is still on its way: it comes first.
    if (!sessions.uploadInFlight()) {
      recorder.drop();
      rest();
    }
    store.set({ audioVizMode: storedVizMode() });
    link.connectSpeechSocket();
    let tries = 0;
    timers.every('announce', ANNOUNCE_MS, () => {
      tries += 1;
      if (sayOverlay(true, 'overlay_opened') || tries >= ANNOUNCE_TRIES) timers.stop('announce');
    });
    if (sayOverlay(true, 'overlay_opened')) timers.stop('announce');
  };

  const beginPushToTalk = ({ heldMs = 0, tutorialSpeech }: NoticePayload<'PushToTalkDownEvent'>) => {
    pttHeld = true;
    if (isBusy()) {
      reportTutorial(tutorialSpeech, 'idle');
      return;
    }
    pttDownAt = Date.now() - heldMs;
    lastHoldDurationMs = 0;
    timers.stop('hideError');
    timers.stop('notice');
    store.set({ inlineNotice: null });
    link.connectForPress();
    const generation = sessions.begin(tutorialSpeech);
    microphone = recorder.begin(generation);
    timers.after('start', Math.max(0, START_DELAY_MS - heldMs), () => void startSession());
  };

  const endTap = () => {
    timers.stop('start');
    recorder.dropTap();
    if (link.isOpen()) {
      hideOverlay();
      return;
    }
    showNotice({ type: 'info', message: tDirect('whisper.connectingHoldToTalk') }, TAP_NOTICE_MS, () => {
      if (!pttHeld && store.get().sessionState === 'idle') hideOverlay();
    });
  };

  const endPushToTalk = ({ holdDurationMs }: NoticePayload<'PushToTalkUpEvent'>) => {
    pttHeld = false;
    if (sessions.uploadInFlight()) return;
    if (holdDurationMs > 0) lastHoldDurationMs = holdDurationMs;
    if (timers.has('start')) endTap();
    // Also before the server has answered: what was said is worth its text.
    else if (recorder.isOn()) void uploadAndPaste();
  };

  const cancelMicroTap = () => {
    pttHeld = false;
    if (sessions.uploadInFlight()) return;
    recorder.dropTap();
    hideOverlay();
  };

  // The session

  const startSession = async () => {
    const generation = sessions.current();
    if (!sessions.isLive(generation) || store.get().startInProgress) return;
    if (!timers.has('acknowledge'))
      timers.after('acknowledge', ACKNOWLEDGE_MS, () => failStart(NETWORK_ERROR));
    if (!link.isOpen()) {
      startQueuedForSocket = true;
      store.set({ isInitializing: true });
      link.connectSpeechSocket();
      return;
    }
    startQueuedForSocket = false;
    const isFirst = !audio.isMicrophoneLive();
    // To a lesson this is no news.
    store.set({ ...atRest(), startInProgress: true, isInitializing: isFirst });
    /** False once the key is up, or anything else has ended this start. */
    const isWanted = () => sessions.isLive(generation) && store.get().startInProgress;
    try {
      await microphone;
    } catch (error) {
      if (!isWanted() || isStaleSessionError(error)) return;
      log(`microphone: ${error}`);
      recorder.drop();
      const advice = micAdvice(error);
      showOverlayError('MIC_ERROR', advice ? tDirect(advice) : (error as Error).message);
      return;
    }
    if (isFirst) await pause(SETTLE_MS);
    if (!isWanted()) return;
    store.set({ isInitializing: false, showTimer: true });
    sayOverlay(true, 'session_starting');
    creditSelection = getSpeechCreditSelection();
    const language = recordingLanguage();
    const requestId = sessions.newResetRequest(generation);
    const sent = link.send({
      type: 'session_reset',
      requestId,
      ...creditSelection,
      ...(language ? { language } : {}),
    });
    if (!sent) sessions.dropResetRequest(requestId);
  };

  const failStart = (failure: Failure) => {
    recorder.drop();
    showFailure(failure);
  };

  const record = (sessionId: string | null) => {
    timers.stop('acknowledge');
    const { credits } = store.get();
    updateOverlayState({
      sessionState: 'recording',
      sessionId,
      startInProgress: false,
      isInitializing: false,
      showTimer: true,
      creditsAtSessionStart: credits,
    });
    timers.every('clock', CLOCK_MS, tick);
  };

  /** Shows what has been spoken and what it costs, and ends a recording that reaches a limit. */
  const tick = () => {
    const { sessionState, creditsAtSessionStart } = store.get();
    if (sessionState !== 'recording') {
      timers.stop('clock');
      return;
    }
    const recordingTime = (Date.now() - pttDownAt) / 1000;
    store.set({ recordingTime });
    if (recordingTime >= MAX_RECORDING_SECONDS) {
      void uploadAndPaste();
      return;
    }
    if (creditsAtSessionStart === null) return;
    const spent = computeBilledCredits(recordingTime, needsEnhancedModel(recordingLanguage()));
    const credits = Math.max(0, creditsAtSessionStart - spent);
    if (credits === 0) {
      const awaitingReleaseMessage = tDirect('whisper.creditsExhaustedRelease');
      store.set({ showTimer: false, statusSuppressed: false, awaitingReleaseMessage });
      void uploadAndPaste();
    }
    store.set({ credits });
  };

  const handleServerMessage = (message: ServerMessage) => {
    const { type, requestId, sessionId = null, credits } = message;
    if (type === 'session_reset_ack') {
      if (sessions.claimResetReply(requestId).kind === 'accept') record(sessionId);
    } else if (type === 'error' || type === 'session_ended') {
      const claim = sessions.claimResetFailure(message);
      if (claim?.kind === 'accept') refuseStart(message);
      else log(`${type}: ${message.code ?? message.reason}`);
    } else if (
      type === 'credits' &&
      typeof credits === 'number' &&
      store.get().sessionState !== 'recording'
    ) {
      store.set({ credits });
    }
  };

  const refuseStart = ({ type, code = '', message }: ServerMessage) => {
    recorder.drop();
    if (type === 'session_ended' || CREDIT_ERRORS.includes(code.toUpperCase())) showFailure(OUT_OF_CREDITS);
    else showOverlayError(code, message || tDirect('whisper.speechServiceUnavailable'));
  };

  const linkOpened = () => {
    store.set({ hasConnectedOnce: true });
    sessions.dropAllResetRequests();
    sayOverlay(true, 'websocket_connected');
    link.send({ type: 'get_credits', ...getSpeechCreditSelection() });
    if (cancellationToTell) tellCancellation();
    void audio.prepareAudioGraph();
    if (!startQueuedForSocket || !pttHeld) return;
    startQueuedForSocket = false;
    setTimeout(() => void startSession(), 0);
  };

  const linkLost = () => {
    sessions.connectionLost();
    const { sessionState, startInProgress } = store.get();
    if (startInProgress) {
      // It begins anew once the line is back.
      store.set({ startInProgress: false, isInitializing: true });
      startQueuedForSocket = true;
    }
    if (!['recording', 'finalizing', 'awaiting_release'].includes(sessionState)) return;
    timers.stop('clock');
    if (!sessions.uploadInFlight()) audio.command('stop');
    updateOverlayState({
      recoveryMode: true,
      sessionState: 'awaiting_release',
      showTimer: false,
      errorMessage: null,
      errorCode: null,
      showError: false,
      awaitingReleaseMessage: tDirect('whisper.connectionLostRefunding'),
    });
  };

  // The text

  const uploadAndPaste = async (): Promise<void> => {
    const generation = sessions.startUpload();
    if (generation === null) return;
    const isWanted = () => sessions.isLive(generation);
    timers.stop('clock');
    forgetStart();
    if (pttHeld) {
      pttHeld = false;
      void ask('forcePushToTalkRelease');
    }
    try {
      const pcm = await recorder.finish();
      if (!isWanted()) return;
      if (pcm.durationSec() < SHORTEST_SECONDS) {
        hideOverlay();
        return;
      }
      const language = recordingLanguage();
      const enhanced = needsEnhancedModel(language);
      const { creditsAtSessionStart, credits, sessionId } = store.get();
      const heldSec = (lastHoldDurationMs || Date.now() - pttDownAt) / 1000;
      const balance = creditsAtSessionStart ?? credits ?? 0;
      const frontendDurationSec = billedLength(pcm.durationSec(), heldSec, balance, enhanced);
      updateOverlayState({
        sessionState: 'finalizing',
        recordingTime: frontendDurationSec,
        showTimer: false,
      });
      upload = new AbortController();
      const { billingOwner, companyId } = creditSelection;
      const result = await transcribe(
        {
          pcm,
          frontendDurationSec,
          language,
          enhanced,
          billingOwner,
          companyId,
          sessionId,
          appVersion: appVersion(),
          appOs: appOs(),
          signal: upload.signal,
        },
        isWanted,
      );
      deliver(result, generation);
    } catch (error) {
      if (isWanted()) failUpload(error);
    } finally {
      upload = null;
      sessions.finishUpload(generation);
    }
  };

  const deliver = (result: TranscribeResult, generation: number) => {
    const { remainingCredits } = result;
    if (typeof remainingCredits === 'number') {
      store.set({ credits: remainingCredits });
      try {
        authService.setLocalStorageItem(speechCreditCacheKey(creditSelection), remainingCredits);
      } catch {
        // Only the first look at the next start will be older.
      }
    }
    if (!sessions.isLive(generation)) return;
    const text = (result.text ?? '').trim();
    if (!holdsSpeech(text)) {
      showFailure(NO_SPEECH);
      return;
    }
    pasteTranscript(text);
    void addResultHistoryEntry({
      featureType: 'whisper',
      commandName: tDirect('usage.speechRecognition'),
      commandSource: 'speech',
      model: result.model ?? '',
      inputText: '',
      outputText: text,
      credits: result.creditsCharged ?? null,
      status: 'completed',
    });
    hideOverlay();
  };

  const failUpload = (error: unknown) => {
    log(`upload failed: ${error}`);
    const failure = failureOf(error);
    if (failure?.code === 'SPEECH_SOURCE_CHANGED') {
      creditSelection = speechIdentity();
      setSpeechCreditSelection(creditSelection);
    }
    if (failure) showFailure(failure);
    else hideOverlay();
  };

  const pasteTranscript = (text: string) => {
    const generation = sessions.current();
    const route = sessions.route(generation);
    if (route.kind === 'drop' || lastPastedGeneration === generation) return;
    lastPastedGeneration = generation;
    const payload = route.kind === 'tutorial' ? { text, tutorialSpeech: route.context } : text;
    request('pasteDictationTranscript', payload).catch((error) => {
      log(`not pasted: ${error}`);
      // The overlay is gone by now.
      const title = tDirect('whisper.pasteFailedTitle');
      void ask('showPlainNotification', { title, body: tDirect('whisper.pasteFailedElevationHint') });
    });
  };

  // Being stopped

  const tellCancellation = () => {
    cancellationToTell = !link.send({
      type: 'user_cancelled',
      reason: 'user_closed_recovery',
      requestRefund: true,
      saveTranscription: false,
    });
  };

  /** Nobody wants this press's text any more. */
  const abandon = () => {
    sessions.forceStop();
    upload?.abort();
    recorder.drop();
  };

  const closeRecovery = () => {
    abandon();
    tellCancellation();
    const title = tDirect('whisper.creditsRefundedTitle');
    void ask('showPlainNotification', { title, body: tDirect('whisper.creditsWillBeRefundedBody') });
    hideOverlay();
  };

  const forceStopDictation = ({ reason }: NoticePayload<'DictationForceStop'>) => {
    const { sessionId } = store.get();
    abandon();
    sayOverlay(false, reason || 'force_stop');
    if (sessionId) link.send({ type: 'session_close', sessionId, reason: reason || 'force_stop' });
    rest();
  };

  const setAudioVizMode = ({ mode }: NoticePayload<'AudioVizModeNotice'>) => {
    const audioVizMode = mode || 'bars';
    authService.setLocalStorageItem('audioVizMode', audioVizMode);
    store.set({ audioVizMode });
  };

  const warnWhenQuiet = (silentFrames: number) => {
    if (silentFrames <= QUIET_FRAMES || store.get().sessionState !== 'recording') return;
    const title = tDirect('whisper.microphoneVeryQuiet');
    showNotice({ type: 'warning', title, message: tDirect('whisperWindow.audioMuted') }, QUIET_NOTICE_MS);
  };

  return {
    store,
    closeRecovery,
    warnWhenQuiet,
    /** Listens to the main process; answers how to stop. */
    start() {
      const subscriptions = [
        listen('WhisperOverlayResetNotice', resetOverlayOnShow),
        listen('PushToTalkDownEvent', beginPushToTalk),
        listen('PushToTalkUpEvent', endPushToTalk),
        listen('PushToTalkMicroTapEvent', cancelMicroTap),
        listen('DictationForceStop', forceStopDictation),
        listen('AudioVizModeNotice', setAudioVizMode),
        listen('SpeechSignInNotice', link.connectAfterSignIn),
      ];
      link.startWatchdog();
      return () => {
        for (const end of subscriptions) end();
        sayOverlay(false, 'component_unmount');
        timers.stopAll();
        link.stop();
        audio.stop();
      };
    },
  };
};
