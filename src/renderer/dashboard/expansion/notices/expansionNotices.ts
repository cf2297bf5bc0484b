/** What the main process has to say about expansions, as the user hears it while the dashboard is open. */

import { countFirstExpansions } from '#renderer/dashboard/data/statisticsActions.ts';
import { adminAddErrorMessage, isHarmlessError } from '#renderer/foundation/actions/errorReport.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, listen } from '#renderer/foundation/bridge.ts';
import type { Severity, SnackbarCall } from '#renderer/foundation/slices/snackbarReducer.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { tDirect, textOr } from '#renderer/foundation/translation.tsx';
import type { NoticePayload, RequestPayload } from '#shared/messages.ts';
import type { TextKey } from '#shared/translationTable.ts';
import {
  confirmActivation,
  markRealExpansionSeen,
  pasteConfirmsActivation,
  realExpansionSeen,
} from '../health/activationFlags.ts';
import { holdAudioAwake, releaseAudioAwake } from './audioKeepAwake.ts';
import { createExpansionSound } from './expansionSound.ts';
import { showPageNotification } from './pageNotification.ts';

/** Somebody who presses the hotkey again and again has read it. */
const ABORT_PAUSE_MS = 15_000;
const TYPING_AWAKE_MS = 8000;

const ABORT_TEXTS = new Map<string, TextKey>([
  ['NO_KNOWN_TRIGGER', 'whisper.snippetDoesNotExist'],
  ['TERMINAL_IN_FRONT', 'common.hotkeyInTerminal'],
  ['COMPOSING', 'common.hotkeyWhileComposing'],
]);

/** For the user who looks at another application. */
export const notifyOutside = (message: string, more: RequestPayload<'showOsNotification'> = {}): void =>
  void ask('showOsNotification', { title: 'Tandrivel Raradi', message, ...more });

export const createExpansionNotices = (store: WindowStore) => {
  let lastAbortAt = Number.NEGATIVE_INFINITY;
  const sound = createExpansionSound();

  const show = (text: string, type: Severity, call?: SnackbarCall) =>
    void store.dispatch(setSnackbarMessage(text, type, call));
  const warnOfElevation = (text: string) =>
    show(text, 'warning', { label: tDirect('common.restartAsAdmin'), action: 'restart-as-admin' });
  const warn = (text: string) => {
    show(text, 'warning');
    notifyOutside(text);
  };

  const isSoundWanted = () => store.getState().usersReducer.user?.playSound !== false;

  const noticeTriggerAborted = ({ reason, ourWindowFocused }: NoticePayload<'TriggerAbortNotice'>) => {
    const isOurs = document.hasFocus() || ourWindowFocused === true;
    if (isOurs && (resourceSyncService.isTutorialExerciseOnScreen() || realExpansionSeen())) return;
    if (Date.now() - lastAbortAt < ABORT_PAUSE_MS) return;
    lastAbortAt = Date.now();
    if (isOurs) {
      track('hotkey_pressed_in_own_window');
      show(tDirect('common.hotkeyInOwnWindow'), 'info');
    } else if (reason === 'ELEVATED_TARGET') {
      warnOfElevation(tDirect('common.expansionBlocked.winUipi'));
    } else {
      warn(tDirect(ABORT_TEXTS.get(reason) ?? 'common.snippetTriggerDetectionFailed'));
    }
  };

  const noticeInlineExpansionFailed = ({ messageKey, cause }: NoticePayload<'InlineExpansionFailure'>) => {
    const text = textOr(`common.${messageKey}`, tDirect('common.snippetInlineExpansionFailed'));
    if (cause === 'win-uipi') warnOfElevation(text);
    else warn(text);
  };

  const noticePasteCompleted = () => {
    // The lesson says it itself.
    if (resourceSyncService.isTutorialExerciseOnScreen()) return;
    const text = tDirect('common.snippetExecutedSuccess');
    void showPageNotification(text);
    show(text, 'success');
  };

  const noteRealExpansion = (payload: { demo: boolean }, mode: string) => {
    markRealExpansionSeen(payload);
    const tutorialDone = store.getState().usersReducer.user?.resourcesTutorial;
    if (pasteConfirmsActivation({ tutorialDone, payload })) confirmActivation(track, { mode, via: 'paste' });
  };

  const noticeExpansion = (payload: NoticePayload<'ExpansionSuccessNotice'>) => {
    const { chars, mode, demo, demoPart } = payload;
    noteRealExpansion(payload, mode);
    // Hotkeys and windows tell of their paste by themselves.
    if (!demo && mode === 'inline') void showPageNotification(tDirect('common.snippetExecutedSuccess'));
    void resourceSyncService
      .recordExpansionSuccess(chars, { demo, demoPart })
      .then(() => store.dispatch(countFirstExpansions()));
  };

  /** The service has counted it as it gave the snippet out; here only the counts are old now. */
  const noticeHotkeyExpansion = ({ mode }: NoticePayload<'GuideExpandedEvent'>) => {
    if (mode !== 'hotkey') return;
    noteRealExpansion({ demo: false }, mode);
    void store.dispatch(countFirstExpansions());
  };

  const noticeSecureInput = ({ app }: NoticePayload<'MacSecureInputNotice'>) =>
    show(
      app
        ? tDirect('triggers.macSecureInputNotice', { app })
        : tDirect('triggers.macSecureInputNoticeUnknownApp'),
      'warning',
    );

  const storeMainErrorReport = (report: NoticePayload<'MainErrorReport'>) => {
    if (!isHarmlessError(report)) console.error('[main process]', report);
    void store.dispatch(adminAddErrorMessage(report));
  };

  return {
    /** Answers how to end it. */
    start(): () => void {
      if (isSoundWanted()) void sound.warmUp();
      const ends = [
        listen('TriggerAbortNotice', noticeTriggerAborted),
        listen('InlineExpansionFailure', noticeInlineExpansionFailed),
        listen('PasteCompletedNotice', noticePasteCompleted),
        listen('ExpansionSuccessNotice', noticeExpansion),
        listen('GuideExpandedEvent', noticeHotkeyExpansion),
        listen('SnackbarRequest', ({ message, messageKey, type, cta }) =>
          show(messageKey ? textOr(messageKey, message) : message, type, cta as SnackbarCall | undefined),
        ),
        listen('KeyboardBlockedNotice', () => show(tDirect('triggers.keyboardBlockedNotice'), 'warning')),
        listen('MacSecureInputNotice', noticeSecureInput),
        listen('PasteRefusedNotice', ({ origin }) =>
          console.info('[paste] refused in an own window:', origin),
        ),
        listen('MainErrorReport', storeMainErrorReport),
        listen('DebugLine', (line) => console.info('[main process]', line)),
        listen('expandSoundCue', () => {
          if (isSoundWanted()) void sound.play();
        }),
        listen('expandSoundKeepAwake', () => {
          if (isSoundWanted()) holdAudioAwake('typing', TYPING_AWAKE_MS);
        }),
      ];
      return () => {
        for (const end of ends) end();
        releaseAudioAwake('typing');
        sound.close();
      };
    },
  };
};
