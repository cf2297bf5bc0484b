/** The chord that is held to speak: when a hold may begin, when it ends, and what the overlay hears of it. */
import type { expansionSwitches } from '#main/expansionSwitches.ts';
import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import type { ShowNotification } from '#main/ports/notifications.ts';
import { mainText } from '#main/translate.ts';
import type {
  CreditsState,
  MainErrorReport,
  SessionProfile,
  TutorialSpeechContext,
} from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { OverlayWindow } from './overlayWindow.ts';
import type { SpeechLinkState } from './speechLinkState.ts';
import type { TutorialSpeech } from './tutorialSpeech.ts';

const log = logger('pushToTalk');

/** Shorter holds are slips of the finger, or another shortcut. */
const MICRO_TAP_MS = 250;
const COOLDOWN_MS = 300;
/** The overlay itself stops at 60 s. */
const MAX_HOLD_MS = 65_000;
const SQUELCH_MS = 10_000;
const HIDE_TAP_MS = 100;
/** A release that follows an end of our own is no news. */
const ENDED_BY_US_MS = 3000;
const WATCHDOG_MS = 30_000;
const WATCHDOG_GRACE_MS = 5000;
const PENDING_MS = 5000;
const OFF_NOTICE_MS = 4000;
/** What the last dictation still had to hide must not hide this one. */
const LATE_HIDE_MS = 200;

export interface PushToTalkNeeds {
  switches: Pick<typeof expansionSwitches, 'expansionOn' | 'speechTriggerEnabled' | 'dictationEnabled'>;
  overlay: OverlayWindow;
  link: SpeechLinkState;
  tutorial: TutorialSpeech;
  chordLabel: string;
  mainWindowHasFocus(): boolean;
  /** The last transcript is just being pasted: the keys of a new hold would get in its way. */
  isPasting(): boolean;
  profile(): SessionProfile | undefined;
  showNotification: ShowNotification;
  reportError(report: MainErrorReport): void;
  /** The key is up: the text belongs to whatever has the keyboard now. */
  released(): void;
}

export type PushToTalk = ReturnType<typeof createPushToTalk>;

/** Why dictation is off, in the user's language: the service writes English. */
const whyOff = (profile: SessionProfile | undefined): string => {
  const { whisperNotice } = profile?.appSettings ?? {};
  if (typeof whisperNotice !== 'string') return mainText('mainProcess.whisperDisabledBody');
  const file = / add "speech" to (.+)\.$/.exec(whisperNotice)?.[1];
  return file ? mainText('serverSays.speechNotSetUp', { file }) : whisperNotice;
};

export const createPushToTalk = (needs: PushToTalkNeeds) => {
  const { switches, overlay, link, tutorial, showNotification } = needs;
  const timers = timerBag();
  const toOverlay = 'WhisperOverlayWindow';

  let holdActive = false;
  let holdStart = 0;
  let shownAt = 0;
  let endedByUsAt = Number.NEGATIVE_INFINITY;
  let hiddenAt = Number.NEGATIVE_INFINITY;
  let disconnectReported = false;
  let context: TutorialSpeechContext | null = null;

  const since = (time: number) => Date.now() - time;
  const held = () => (holdStart ? since(holdStart) : 0);

  const warn = (message: string) => notify('MainWindow', 'SnackbarRequest', { message, type: 'warning' });

  const hide = () => {
    overlay.hide();
    hiddenAt = Date.now();
  };

  const endHold = () => {
    holdActive = false;
    disconnectReported = false;
    timers.stop('maxHold');
  };

  const sayReleased = (holdDurationMs: number) => {
    needs.released();
    notify(toOverlay, 'PushToTalkUpEvent', { holdDurationMs });
    holdStart = 0;
  };

  const refuseWhenOff = (): boolean => {
    const { expansionOn, speechTriggerEnabled } = switches;
    if (expansionOn && speechTriggerEnabled) return false;
    const what = expansionOn ? 'speechTriggerOff' : 'appOff';
    warn(mainText(`mainProcess.${what}`, { chord: needs.chordLabel }));
    if (needs.mainWindowHasFocus()) tutorial.refuse(expansionOn ? 'speech_off' : 'app_off');
    return true;
  };

  const warnOfLostLink = () => {
    if (!link.isLostForLong()) return;
    showNotification(
      mainText('mainProcess.aiSpeechReconnectingTitle'),
      mainText('mainProcess.aiSpeechReconnectingBody'),
    );
    warn(mainText('mainProcess.aiSpeechReconnectingSnack'));
  };

  const startHold = (heldMs: number) => {
    holdActive = true;
    disconnectReported = false;
    shownAt = Date.now();
    holdStart = shownAt - heldMs;
    endedByUsAt = Number.NEGATIVE_INFINITY;
  };

  const sayCredits = () => {
    const { aiCredits: userAiCredits, ...balances } = needs.profile()?.credits ?? {};
    const known = Object.entries({ userAiCredits, ...balances }).filter(([, value]) => value != null);
    if (known.length) notify(toOverlay, 'CreditsState', Object.fromEntries(known) as unknown as CreditsState);
  };

  const isOff = () => {
    if (switches.dictationEnabled) return false;
    overlay.hide();
    endHold();
    tutorial.abort(context, 'global_off');
    context = null;
    const body = whyOff(needs.profile());
    warn(body);
    setImmediate(() => {
      const close = showNotification(mainText('mainProcess.whisperDisabledTitle'), body);
      timers.after('closeNotice', OFF_NOTICE_MS, close);
    });
    return true;
  };

  const speak = (heldMs: number) => {
    startHold(heldMs);
    notify(toOverlay, 'WhisperOverlayResetNotice');
    // Where nothing can be recorded nothing flashes up, either.
    if (switches.dictationEnabled) overlay.show();
    context = tutorial.begin(needs.mainWindowHasFocus());
    if (isOff()) return;
    notify(toOverlay, 'WhisperOverlayShownNotice');
    notify(toOverlay, 'PushToTalkDownEvent', { heldMs, tutorialSpeech: context });
    sayCredits();
    timers.after('maxHold', MAX_HOLD_MS - heldMs, () => {
      endedByUsAt = Date.now();
      endPushToTalkHold();
    });
  };

  /** The window is still on its way, or gone as after a crash: it is made anew while the key is held. */
  const speakLater = async () => {
    if (needs.mainWindowHasFocus() && tutorial.isArmed()) {
      tutorial.refuse('unavailable');
      await overlay.open(0);
      return;
    }
    if (isOff()) return;
    startHold(0);
    const start = holdStart;
    if (!overlay.exists())
      needs.reportError({
        error: 'Whisper overlay was not initialized. Re-initializing windows now...',
        from: 'whisper-overlay-missing',
        metadata: { platform: process.platform },
      });
    const isReady = await overlay.open(PENDING_MS);
    if (!isReady || !holdActive || holdStart !== start) return;
    holdStart = Date.now();
    overlay.show();
    notify(toOverlay, 'WhisperOverlayShownNotice');
    notify(toOverlay, 'PushToTalkDownEvent', { tutorialSpeech: null });
  };

  const handlePushToTalkDown = (heldMs = 0) => {
    if (refuseWhenOff()) return;
    warnOfLostLink();
    const mayStart =
      since(hiddenAt) >= COOLDOWN_MS &&
      !needs.isPasting() &&
      !timers.has('squelch') &&
      !(holdActive && overlay.isVisible());
    if (!mayStart) return;
    tutorial.newHold();
    if (overlay.isReady()) speak(heldMs);
    else void speakLater();
  };

  const handlePushToTalkUp = () => {
    timers.stop('squelch');
    if (!holdActive) return;
    endHold();
    const duration = held();
    if (duration > 0 && duration < MICRO_TAP_MS) {
      notify(toOverlay, 'PushToTalkMicroTapEvent');
      holdStart = 0;
      timers.after('hideTap', HIDE_TAP_MS, () => {
        if (!holdActive) hide();
      });
    } else if (since(endedByUsAt) >= ENDED_BY_US_MS) sayReleased(duration);
  };

  /** Ends a hold from our side; the next one waits until the keys are up. */
  const endPushToTalkHold = () => {
    context = null;
    timers.stop('maxHold');
    if (!holdActive) return;
    endHold();
    timers.after('squelch', SQUELCH_MS, () => {});
    sayReleased(held());
  };

  const watch = () => {
    if (!holdActive) return;
    if (link.isConnected()) {
      if (held() > MAX_HOLD_MS && since(endedByUsAt) > WATCHDOG_GRACE_MS) handlePushToTalkUp();
    } else if (!disconnectReported) {
      disconnectReported = true;
      needs.reportError({
        error: `WebSocket disconnected during active PTT - status: ${link.status()}`,
        from: 'whisper-websocket-disconnect-during-ptt',
        metadata: { wsStatus: link.status(), pttDuration: held() },
      });
    }
  };

  return {
    handlePushToTalkDown,
    handlePushToTalkUp,
    endPushToTalkHold,
    startWatchdog: () => timers.every('watchdog', WATCHDOG_MS, watch),

    /** The last helper took its keys along: no release of theirs will come. */
    helperReady() {
      timers.stop('squelch');
      hiddenAt = Number.NEGATIVE_INFINITY;
    },

    /** Stops dictation outright; nothing of it is pasted. */
    stopDictationFromMain(reason: string) {
      log.info(`stopped: ${reason}`);
      tutorial.noteStoppedDictation();
      notify(toOverlay, 'DictationForceStop', { reason });
      endHold();
      hide();
      context = null;
    },

    /** The overlay has nothing more to show. */
    dismissOverlay() {
      if (!holdActive || since(shownAt) > LATE_HIDE_MS) overlay.hide();
    },

    /** The lesson has its text. */
    tutorialDone({ visitId, attemptId }: TutorialSpeechContext) {
      if (context?.visitId === visitId && context.attemptId === attemptId) context = null;
      overlay.hide();
    },

    /** The program lets the chord go by itself: the release that follows is not the user's. */
    noteForcedRelease() {
      endedByUsAt = Date.now();
    },
    forget: endHold,
    wasEndedByUs: () => since(endedByUsAt) < ENDED_BY_US_MS,
    isHeld: () => holdActive,

    stop() {
      timers.stopAll();
    },
  };
};
