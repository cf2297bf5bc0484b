/** The lesson about dictation: while it is shown, what is spoken into this window belongs to it. */
import { ask, listen, windowBridge } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { NoticePayload } from '#shared/messages.ts';
import type { HelperHealth } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import {
  isSpeechBusy,
  nextSpeechStatus,
  type SpeechStatus,
  type SpeechVerdict,
  speechPreflight,
  type TutorialSpeechArmReply,
  verdictOfCode,
} from '#shared/tutorial/speechRules.ts';

const NO_RESULT_MS = 1500;
const KEYS_HELD_MS = 1200;

export interface SpeechLessonState {
  status: SpeechStatus;
  transcript: string;
  failure: { code?: string | undefined; message?: string | undefined } | null;
  /** Null until the main process has answered. */
  reply: TutorialSpeechArmReply | null;
  helper: HelperHealth['state'] | null;
  micTestOpen: boolean;
  /** What macOS says of the microphone; null elsewhere. */
  micPermission: string | null;
  keysHeldInVain: boolean;
}

interface Needs {
  /** The text that an earlier visit brought. */
  initialResult: string | null;
  onResult(text: string): void;
  onRetry(): void;
  focusField(): void;
}

export const verdictOf = ({ reply, helper, status, failure }: SpeechLessonState): SpeechVerdict | null => {
  const verdict = reply && speechPreflight(reply, helper);
  if (verdict || status !== 'blocked') return verdict;
  return verdictOfCode(failure?.code) ?? 'unavailable';
};

const newVisitId = () =>
  `speech-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 10).padEnd(8, '0')}`;

export const createSpeechLesson = ({ initialResult, onResult, onRetry, focusField }: Needs) => {
  const visitId = newVisitId();
  const platform = windowBridge()?.platform;
  const timers = timerBag();
  const listeners = new Set<() => void>();
  let state: SpeechLessonState = {
    status: initialResult === null ? 'ready' : 'success',
    transcript: initialResult ?? '',
    failure: null,
    reply: null,
    helper: null,
    micTestOpen: false,
    micPermission: null,
    keysHeldInVain: false,
  };
  let isShown = false;
  let isStartTold = false;
  let toldVerdict: SpeechVerdict | null = null;

  const set = (change: Partial<SpeechLessonState>) => {
    if (!isShown) return;
    state = { ...state, ...change };
    const verdict = verdictOf(state);
    if (verdict && verdict !== toldVerdict) {
      toldVerdict = verdict;
      track('tutorial_speech_blocked', { reason: verdict });
    }
    for (const listener of [...listeners]) listener();
  };

  const arm = async () => set({ reply: (await ask('armTutorialSpeech', visitId)) ?? { armed: false } });
  const disarm = () => {
    timers.stop('noResult');
    void ask('disarmTutorialSpeech', visitId);
  };
  const readPermission = async () => {
    if (platform !== 'darwin') return;
    const answer = await ask('readMicPermission');
    set({ micPermission: typeof answer === 'string' ? answer : null });
  };

  const waitForText = () =>
    timers.after('noResult', NO_RESULT_MS, () => {
      if (state.status !== 'listening' && state.status !== 'processing') return;
      set({ status: 'noResult', failure: { code: 'no_result' } });
      track('tutorial_speech_failed', { reason: 'no_result' });
    });

  const onEvent = (event: NoticePayload<'TutorialSpeechEvent'>) => {
    if (event.visitId !== visitId || !isShown) return;
    const { code, message, text = '' } = event;
    const next = nextSpeechStatus(state.status, event);
    if (event.state === 'starting') {
      timers.stop('noResult');
      isStartTold = false;
      set({ transcript: '', failure: null, keysHeldInVain: false });
      onRetry();
    } else if (event.state === 'recording' && !isStartTold) {
      isStartTold = true;
      track('tutorial_speech_started');
    } else if (event.state === 'blocked') {
      set({ failure: { code } });
      track('tutorial_speech_blocked', { reason: code ?? 'unknown' });
    } else if (event.state === 'error') {
      timers.stop('noResult');
      set({ failure: { code, message } });
      track('tutorial_speech_failed', { reason: code ?? 'overlay' });
    } else if (event.state === 'success') {
      timers.stop('noResult');
      set({ transcript: text, failure: null });
      track('tutorial_speech_completed');
      onResult(text);
    }
    if (next === 'pendingNoResult') waitForText();
    else if (next !== state.status) set({ status: next });
  };

  const keyDown = ({ ctrlKey, metaKey }: KeyboardEvent) => {
    const mayBeInVain = state.status === 'ready' && !state.keysHeldInVain && state.helper !== 'recovering';
    if (!ctrlKey || !metaKey || !mayBeInVain || timers.has('held')) return;
    timers.after('held', KEYS_HELD_MS, () => {
      if (state.status !== 'ready') return;
      set({ keysHeldInVain: true });
      track('tutorial_speech_keys_no_start', {
        os: platform ?? 'unknown',
        helper: state.helper ?? 'unknown',
      });
    });
  };
  const keyUp = ({ ctrlKey, metaKey }: KeyboardEvent) => {
    if (!ctrlKey || !metaKey) timers.stop('held');
  };

  return {
    get: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    arm,
    fieldFocused() {
      if (!isSpeechBusy(state.status) && !state.micTestOpen && verdictOf(state) === null) void arm();
    },
    retry() {
      timers.stop('noResult');
      onRetry();
      set({ transcript: '', failure: null, status: 'ready' });
      void arm();
      focusField();
    },
    toggleMicTest() {
      const micTestOpen = !state.micTestOpen;
      timers.stop('noResult');
      set({ micTestOpen, failure: null, status: state.transcript ? 'success' : 'ready' });
      if (micTestOpen) {
        disarm();
        track('tutorial_speech_mic_test_opened');
      }
    },
    async askForMicrophone() {
      track('tutorial_speech_mic_permission_clicked', { status: state.micPermission ?? 'unknown' });
      const answer = await ask('requestMicrophoneAccess');
      if (answer && answer !== 'unknown') set({ micPermission: answer });
    },
    openMicSettings() {
      track('tutorial_speech_mic_settings_opened', { os: platform });
      void ask('openMicPrivacyPane');
    },
    /** The lesson is on screen; answers how to end it. */
    start() {
      isShown = true;
      const setHealth = (health: HelperHealth | undefined) => set({ helper: health?.state ?? null });
      const ends = [listen('TutorialSpeechEvent', onEvent), listen('pushHelperHealth', setHealth)];
      void ask('getHelperHealth').then(setHealth);
      void readPermission();
      window.addEventListener('focus', readPermission);
      window.addEventListener('keydown', keyDown);
      window.addEventListener('keyup', keyUp);
      return () => {
        isShown = false;
        for (const end of ends) end();
        window.removeEventListener('focus', readPermission);
        window.removeEventListener('keydown', keyDown);
        window.removeEventListener('keyup', keyUp);
        timers.stopAll();
        disarm();
      };
    },
  };
};

export type SpeechLesson = ReturnType<typeof createSpeechLesson>;
