/**
 * The dictation overlay's mind: it turns the main process's word of the key into recordings, and those into text.
 * It lives as long as its window; the view only draws its state.
 */
import type { NoticePayload } from '#shared/messages.ts';
import { timerBag } from '#shared/timerBag.ts';
import { getSpeechCreditSelection, speechCreditCacheKey } from '../credits/speechCreditSource.ts';
import { authService } from '../foundation/authService.ts';
import { ask, listen, tell } from '../foundation/bridge.ts';
import { tDirect } from '../foundation/translation.tsx';
import { createAudioGraph } from './audio/audioGraph.ts';
import type { Media } from './audio/media.ts';
import { createFinishing, TAP_NOTICE_MS } from './finishing.ts';
import { createOverlay, log, reportTutorial } from './overlay.ts';
import { type AudioVizMode, createOverlayStore } from './overlayState.ts';
import { newPress } from './press.ts';
import { createRecorder } from './recorder.ts';
import { createSessionStart } from './sessionStart.ts';
import { buildSpeechSocketUrl } from './speechAddress.ts';
import { createSpeechLink } from './speechLink.ts';
import { createSpeechSessions } from './speechSessions.ts';
import { renewToken } from './tokens.ts';

/** A shorter press is a slip: it opens no session. */
const START_DELAY_MS = 250;
const SHOW_RESET_MS = 50;
const ANNOUNCE_MS = 100;
const ANNOUNCE_TRIES = 50;
const QUIET_NOTICE_MS = 3000;
const QUIET_FRAMES = 180;
/** More than what the waveform still shows of the recording before. */
const HEARD_FRAMES = 60;

const cachedCredits = (): number | null => {
  const stored = authService.getLocalStorageItem(speechCreditCacheKey());
  return stored && Number.isFinite(Number(stored)) ? Number(stored) : null;
};
const storedVizMode = (): AudioVizMode =>
  authService.getLocalStorageItem('audioVizMode') === 'circular' ? 'circular' : 'bars';

export interface DictationNeeds {
  media: Media;
  openSocket?(address: string, protocols: string[]): WebSocket;
}

export type Dictation = ReturnType<typeof createDictation>;

export const createDictation = ({
  media,
  openSocket = (address, protocols) => new WebSocket(address, protocols),
}: DictationNeeds) => {
  const store = createOverlayStore({ credits: cachedCredits(), audioVizMode: storedVizMode() });
  const sessions = createSpeechSessions();
  const timers = timerBag();
  const press = newPress();
  /** The user closed a broken session while nobody could be told. */
  let cancellationToTell = false;
  /** How many frames had sound since the press. */
  let loudFrames = 0;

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
  const overlay = createOverlay({ store, sessions, timers, say: link.send });
  const { hideOverlay, sayOverlay } = overlay;
  const desk = { store, sessions, timers, overlay, recorder, link, press };
  const { uploadAndPaste, abandon, sayNotReady } = createFinishing(desk);
  const { startSession, handleServerMessage } = createSessionStart({ ...desk, uploadAndPaste });

  // The line

  const tellCancellation = () => {
    cancellationToTell = !link.send({
      type: 'user_cancelled',
      reason: 'user_closed_recovery',
      requestRefund: true,
      saveTranscription: false,
    });
  };

  const linkOpened = () => {
    store.set({ hasConnectedOnce: true });
    sessions.dropAllResetRequests();
    sayOverlay(true, 'websocket_connected');
    link.send({ type: 'get_credits', ...getSpeechCreditSelection() });
    if (cancellationToTell) tellCancellation();
    void audio.prepareAudioGraph();
    if (store.get().startQueuedForSocket && press.held) setTimeout(() => void startSession(), 0);
  };

  const linkLost = () => {
    sessions.connectionLost();
    const { sessionState, startInProgress } = store.get();
    // A start begins anew once the line is back.
    if (startInProgress)
      store.set({ startInProgress: false, startQueuedForSocket: true, isInitializing: true });
    if (!['recording', 'finalizing', 'awaiting_release'].includes(sessionState)) return;
    timers.stop('clock');
    if (!sessions.uploadInFlight()) audio.command('stop');
    overlay.updateOverlayState({
      recoveryMode: true,
      sessionState: 'awaiting_release',
      showTimer: false,
      errorMessage: null,
      errorCode: null,
      showError: false,
      awaitingReleaseMessage: tDirect('whisper.connectionLostRefunding'),
    });
  };

  // The key

  const announceOverlay = () => {
    let tries = 0;
    const announce = () => {
      tries += 1;
      if (sayOverlay(true, 'overlay_opened') || tries >= ANNOUNCE_TRIES) timers.stop('announce');
    };
    timers.every('announce', ANNOUNCE_MS, announce);
    announce();
  };

  const resetOverlayOnShow = () => {
    if (timers.has('showReset')) return;
    timers.after('showReset', SHOW_RESET_MS, () => {});
    // The text of the last recording is still on its way: it comes first.
    if (!sessions.uploadInFlight()) {
      recorder.drop();
      overlay.rest();
    }
    store.set({ audioVizMode: storedVizMode() });
    link.connectSpeechSocket();
    announceOverlay();
  };

  const isBusy = () => {
    const { sessionState, startInProgress, recoveryMode } = store.get();
    const isAtWork = sessionState === 'finalizing' || sessionState === 'recording';
    return recoveryMode || startInProgress || sessions.uploadInFlight() || isAtWork;
  };

  const refuse = () => {
    press.held = false;
    tell('refusePushToTalk');
    overlay.showNotice({ type: 'info', message: tDirect('whisper.writingHoldToTalk') }, TAP_NOTICE_MS);
  };

  const beginPushToTalk = ({ heldMs = 0, tutorialSpeech }: NoticePayload<'PushToTalkDownEvent'>) => {
    press.held = true;
    if (isBusy()) {
      reportTutorial(tutorialSpeech, 'idle');
      if (sessions.uploadInFlight()) refuse();
      return;
    }
    press.downAt = Date.now() - heldMs;
    press.lastHoldMs = 0;
    loudFrames = 0;
    timers.stop('hideError');
    overlay.forgetStart();
    link.connectForPress();
    recorder.begin(sessions.begin(tutorialSpeech));
    timers.after('start', Math.max(0, START_DELAY_MS - heldMs), () => void startSession());
  };

  const endTap = () => {
    timers.stop('start');
    recorder.dropTap();
    if (link.isOpen()) {
      hideOverlay();
      return;
    }
    sayNotReady();
  };

  const endPushToTalk = ({ holdDurationMs }: NoticePayload<'PushToTalkUpEvent'>) => {
    press.held = false;
    if (sessions.uploadInFlight()) return;
    if (holdDurationMs > 0) press.lastHoldMs = holdDurationMs;
    // The press itself may have come late, from a page that was at work: then the timer knows nothing of the hold.
    if (timers.has('start') && holdDurationMs < START_DELAY_MS) endTap();
    // Also before the server has answered: what was said is worth its text.
    else if (recorder.isOn()) void uploadAndPaste();
  };

  const cancelMicroTap = () => {
    press.held = false;
    if (sessions.uploadInFlight()) return;
    recorder.dropTap();
    hideOverlay();
  };

  // Being stopped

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
    overlay.rest();
  };

  const setAudioVizMode = ({ mode }: NoticePayload<'AudioVizModeNotice'>) => {
    const audioVizMode = mode || 'bars';
    authService.setLocalStorageItem('audioVizMode', audioVizMode);
    store.set({ audioVizMode });
  };

  return {
    store,
    closeRecovery,
    warnWhenQuiet(silentFrames: number) {
      if (store.get().sessionState !== 'recording') return;
      if (silentFrames === 0) loudFrames += 1;
      // Whoever was heard before only pauses.
      if (silentFrames <= QUIET_FRAMES || loudFrames > HEARD_FRAMES) return;
      const title = tDirect('whisper.microphoneVeryQuiet');
      const message = tDirect('whisperWindow.audioMuted');
      overlay.showNotice({ type: 'warning', title, message }, QUIET_NOTICE_MS);
    },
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
