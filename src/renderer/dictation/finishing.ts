/** How a dictation ends: the recording goes up, and its text to the application that waits for it. */
import { holdsSpeech } from '#shared/speech/holdsSpeech.ts';
import { addResultHistoryEntry } from '../ai/resultHistory.ts';
import {
  setSpeechCreditSelection,
  speechCreditCacheKey,
  speechIdentity,
} from '../credits/speechCreditSource.ts';
import { authService } from '../foundation/authService.ts';
import { ask, request } from '../foundation/bridge.ts';
import { tDirect } from '../foundation/translation.tsx';
import { needsEnhancedModel, recordingLanguage } from '../speech/speechLanguage.ts';
import { log, type Overlay } from './overlay.ts';
import type { OverlayStore } from './overlayState.ts';
import type { PcmBuffer } from './pcmBuffer.ts';
import type { TranscribeResult } from './postTranscribe.ts';
import type { Press } from './press.ts';
import type { Recorder } from './recorder.ts';
import { appOs, appVersion } from './speechAddress.ts';
import type { SpeechSessions } from './speechSessions.ts';
import { billedLength, failureOf, NO_SPEECH, transcribe } from './transcription.ts';

/** Less is a slip of the finger. */
const SHORTEST_SECONDS = 0.1;
/** Whoever held the key this long has said something, which a microphone that opened too late did not hear. */
const SPOKEN_MS = 1000;
export const TAP_NOTICE_MS = 1800;

interface FinishingNeeds {
  store: OverlayStore;
  sessions: SpeechSessions;
  overlay: Overlay;
  recorder: Recorder;
  press: Press;
}

export const createFinishing = ({ store, sessions, overlay, recorder, press }: FinishingNeeds) => {
  let upload: AbortController | null = null;
  let lastPastedGeneration = -1;

  const pasteTranscript = (text: string) => {
    const generation = sessions.current();
    const route = sessions.route(generation);
    if (route.kind === 'drop' || lastPastedGeneration === generation) return;
    lastPastedGeneration = generation;
    const payload = route.kind === 'tutorial' ? { text, tutorialSpeech: route.context } : text;
    request('pasteDictationTranscript', payload).catch((error) => {
      log(`not pasted: ${error}`);
      // The overlay is gone by now, so the desktop tells of the failure.
      const title = tDirect('whisper.pasteFailedTitle');
      void ask('showPlainNotification', { title, body: tDirect('whisper.pasteFailedElevationHint') });
    });
  };

  const takeBalance = ({ remainingCredits }: TranscribeResult) => {
    if (typeof remainingCredits !== 'number') return;
    store.set({ credits: remainingCredits });
    try {
      authService.setLocalStorageItem(speechCreditCacheKey(press.payer), remainingCredits);
    } catch {
      // Without the kept balance only the first look at the next start is older.
    }
  };

  const deliver = ({ text = '', model = '', creditsCharged }: TranscribeResult) => {
    const outputText = text.trim();
    if (!holdsSpeech(outputText)) {
      overlay.showFailure(NO_SPEECH);
      return;
    }
    pasteTranscript(outputText);
    void addResultHistoryEntry({
      featureType: 'whisper',
      commandName: tDirect('usage.speechRecognition'),
      commandSource: 'speech',
      model,
      inputText: '',
      outputText,
      credits: creditsCharged ?? null,
      status: 'completed',
    });
    overlay.hideOverlay();
  };

  const fail = (error: unknown) => {
    log(`upload failed: ${error}`);
    const failure = failureOf(error);
    if (failure?.code === 'SPEECH_SOURCE_CHANGED') {
      press.payer = speechIdentity();
      setSpeechCreditSelection(press.payer);
    }
    if (failure) overlay.showFailure(failure);
    else overlay.hideOverlay();
  };

  /** Nobody could hear the user yet. */
  const sayNotReady = () => {
    const message = tDirect('whisper.connectingHoldToTalk');
    overlay.showNotice({ type: 'info', message }, TAP_NOTICE_MS, () => {
      if (!press.held && store.get().sessionState === 'idle') overlay.hideOverlay();
    });
  };

  const send = (pcm: PcmBuffer, isWanted: () => boolean) => {
    const language = recordingLanguage();
    const enhanced = needsEnhancedModel(language);
    const { creditsAtSessionStart, credits, sessionId } = store.get();
    const heldSec = (press.lastHoldMs || Date.now() - press.downAt) / 1000;
    const balance = creditsAtSessionStart ?? credits ?? 0;
    const frontendDurationSec = billedLength(pcm.durationSec(), heldSec, balance, enhanced);
    overlay.updateOverlayState({
      sessionState: 'finalizing',
      recordingTime: frontendDurationSec,
      showTimer: false,
    });
    upload = new AbortController();
    const { billingOwner, companyId } = press.payer;
    const recording = { pcm, frontendDurationSec, language, enhanced, billingOwner, companyId, sessionId };
    const program = { appVersion: appVersion(), appOs: appOs() };
    return transcribe({ ...recording, ...program, signal: upload.signal }, isWanted);
  };

  return {
    sayNotReady,
    /** Settles when the session has ended, with its text or without. */
    async uploadAndPaste(): Promise<void> {
      const generation = sessions.startUpload();
      if (generation === null) return;
      const isWanted = () => sessions.isLive(generation);
      overlay.forgetStart();
      if (press.held) {
        press.held = false;
        void ask('forcePushToTalkRelease');
      }
      try {
        const pcm = await recorder.finish();
        if (!isWanted()) return;
        if (pcm.durationSec() < SHORTEST_SECONDS) {
          if (press.lastHoldMs < SPOKEN_MS) {
            if (recorder.isHearing()) overlay.hideOverlay();
            else sayNotReady();
            return;
          }
          // While it records, the overlay shows no failure.
          overlay.updateOverlayState({ sessionState: 'finalizing' });
          overlay.showFailure(NO_SPEECH);
          return;
        }
        const result = await send(pcm, isWanted);
        takeBalance(result);
        if (isWanted()) deliver(result);
      } catch (error) {
        if (isWanted()) fail(error);
      } finally {
        upload = null;
        sessions.finishUpload(generation);
      }
    },

    /** Nobody wants this press's text any more. */
    abandon() {
      sessions.forceStop();
      upload?.abort();
      recorder.drop();
    },
  };
};
