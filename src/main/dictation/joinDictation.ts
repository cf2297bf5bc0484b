/** Dictation: the key that is held to speak, the overlay that records, and the text's way back. */

import type { Area } from '#main/area.ts';
import type { Expansion } from '#main/expansion.ts';
import { expansionSwitches } from '#main/expansionSwitches.ts';
import type { FocusedField } from '#main/field/systemFocusedField.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import { notify } from '#main/pages.ts';
import type { PasteDoor } from '#main/paste/pasteDoor.ts';
import { microphoneAccess } from '#main/ports/microphoneAccess.ts';
import { showSystemNotification } from '#main/ports/notifications.ts';
import { onSessionPause } from '#main/ports/sessionPauses.ts';
import type { TypedKeys } from '#main/ports/typedKeys.ts';
import type { Program } from '#main/program.ts';
import type { SessionProfile } from '#shared/records.ts';
import { pushToTalkChordLabel } from '#shared/speech/pushToTalkChordLabel.ts';
import { createOverlayWindow } from './overlayWindow.ts';
import { createPushToTalk } from './pushToTalk.ts';
import { createSpeechLinkState } from './speechLinkState.ts';
import { createTranscriptPaste } from './transcriptPaste.ts';
import { createTutorialSpeech } from './tutorialSpeech.ts';
import { userTouches } from './userTouches.ts';

interface Neighbours {
  native: NativeHelper;
  door: PasteDoor;
  foreground: Expansion['foreground'];
  typedKeys: Pick<TypedKeys, 'touches'>;
  /** Windows: the application in front has more rights than the program. */
  isForegroundAboveUs(): boolean | null;
  noteElevatedTarget(): void;
  textBeforeCaret: FocusedField['textBeforeCaret'];
}

export const joinDictation = (program: Program, neighbours: Neighbours) => {
  const { native, door, foreground } = neighbours;
  const { platform } = process;
  const { reportError } = program;
  const showNotification = showSystemNotification;
  const overlay = createOverlayWindow(program.windows);
  const link = createSpeechLinkState();
  const tutorial = createTutorialSpeech((event) => notify('MainWindow', 'TutorialSpeechEvent', event));
  const microphone = microphoneAccess();

  const transcripts = createTranscriptPaste({
    platform,
    door,
    foreground,
    native,
    targetRefusesInput() {
      const refuses = neighbours.isForegroundAboveUs() === true;
      if (refuses) neighbours.noteElevatedTarget();
      return refuses;
    },
    wasEndedByUs: () => hold.wasEndedByUs(),
    readTextBeforeCaret: async (characters) =>
      (await neighbours.textBeforeCaret?.readLinuxTextBeforeCaret(characters)) ?? null,
    touches: userTouches(neighbours),
    hideOverlay: overlay.hide,
    showNotification,
    reportError,
  });

  const hold = createPushToTalk({
    switches: expansionSwitches,
    overlay,
    link,
    tutorial,
    chordLabel: pushToTalkChordLabel(platform),
    mainWindowHasFocus: () => program.windows.live('MainWindow')?.isFocused() ?? false,
    isPasting: transcripts.isPasting,
    profile: program.profile,
    showNotification,
    reportError,
    released: transcripts.noteTarget,
  });

  let wasSignedIn = false;
  const followAccount = ({ id }: SessionProfile) => {
    const isSignedIn = id !== undefined;
    if (wasSignedIn && !isSignedIn) {
      // This also ends a dictation whose text is still on its way.
      if (hold.isHeld() || overlay.isVisible()) hold.stopDictationFromMain('logout');
      tutorial.disarm();
    }
    wasSignedIn = isSignedIn;
  };

  const requests = {
    getSpeechLinkStatus: link.last,
    async pasteDictationTranscript(payload, { window }) {
      if (typeof payload === 'object') {
        const isHeard = window === 'WhisperOverlayWindow';
        if (isHeard && tutorial.result(payload.tutorialSpeech, payload.text))
          hold.tutorialDone(payload.tutorialSpeech);
      } else if (tutorial.vetoesPlainPaste() || !payload.trim()) {
        if (window === 'WhisperOverlayWindow') hold.dismissOverlay();
      } else await transcripts.paste(payload);
    },
    async forcePushToTalkRelease() {
      hold.noteForcedRelease();
      transcripts.noteTarget();
      const isReleased = await native.forceRelease();
      if (!isReleased) hold.endPushToTalkHold();
      hold.forget();
    },
    dismissWhisperOverlay: hold.dismissOverlay,
    requestMicrophoneAccess: microphone.request,
    readMicPermission: microphone.status,
    openMicPrivacyPane: microphone.openSettings,
    armTutorialSpeech: (visitId) => ({
      armed: tutorial.arm(visitId),
      active: expansionSwitches.expansionOn,
      speechOn: expansionSwitches.speechTriggerEnabled,
      globalOn: expansionSwitches.dictationEnabled,
      helper: native.health().state,
    }),
    disarmTutorialSpeech: (visitId) => tutorial.disarm(visitId),
  } satisfies Partial<RequestHandlers>;

  const sends = {
    reportSpeechLinkStatus(status) {
      overlay.noteSignOfLife();
      link.report(status);
    },
    // Its release is none, either: the text on its way still belongs to the window that it was spoken for.
    refusePushToTalk: hold.forget,
    setSpeechTriggerEnabled({ enabled }) {
      expansionSwitches.speechTriggerEnabled = enabled;
    },
    setWhisperEnabled({ enabled }) {
      expansionSwitches.dictationEnabled = enabled;
    },
    setWhisperOverlaySize: overlay.placeAgain,
    reportTutorialSpeechState: ({ context, state, message, code }) =>
      tutorial.state(context, state, message, code),
  } satisfies Partial<SendHandlers>;

  return {
    requests,
    sends,
    started() {
      native.on('ptt-down', ({ heldMs }) => hold.handlePushToTalkDown(heldMs));
      native.on('ptt-up', hold.handlePushToTalkUp);
      // A helper that is gone reports no release.
      native.on('gone', hold.endPushToTalkHold);
      native.on('ready', hold.helperReady);
      onSessionPause(hold.endPushToTalkHold);
      hold.startWatchdog();
    },
    profileChanged: followAccount,
    stop() {
      hold.endPushToTalkHold();
      hold.stop();
    },
  } satisfies Area;
};
