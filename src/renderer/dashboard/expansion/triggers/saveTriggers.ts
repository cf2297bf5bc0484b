/** Saves what the screen of triggers changes, and hands it to the main process once the server has it. */

import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, tell, windowBridge } from '#renderer/foundation/bridge.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import type { ActivationMode, ExpansionStyle } from '#shared/records.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { readTriggerSettings, saveTriggerSettings } from '../switch/triggerSettings.ts';

export type TriggerSwitch =
  'resourceTrigger' | 'previewResourceTrigger' | 'aiEnhanceTrigger' | 'aiSpeechTrigger';

const say = (text: TextKey, type: 'success' | 'error' | 'warning') => setSnackbarMessage(tDirect(text), type);

/** In a Wayland session without access to the keyboards the key can't be heard yet. */
const speechMessage = async (on: boolean, hasInputAccess: boolean) => {
  if (on && !hasInputAccess && windowBridge()?.platform === 'linux') {
    const server = await ask('detectDisplayServer');
    if (server === 'wayland') return say('header.triggerHotkeyPureWayland', 'warning');
    if (server === 'wayland-xwayland') return say('header.triggerHotkeyWayland', 'warning');
  }
  return say(`triggers.aiSpeechTrigger${on ? 'Activated' : 'Disabled'}`, 'success');
};

export const saveTriggerSwitch =
  (name: TriggerSwitch, on: boolean, hasInputAccess: boolean): AppThunk =>
  async (dispatch, getState) => {
    const userId = getState().usersReducer.user?.id;
    const isSpeech = name === 'aiSpeechTrigger';
    const merged = userId ? await dispatch(saveTriggerSettings(userId, { [name]: on })) : null;
    if (!merged) {
      dispatch(say(`triggers.errorUpdating${isSpeech ? 'AiSpeech' : ''}Trigger`, 'error'));
      return;
    }
    dispatch(
      isSpeech
        ? await speechMessage(on, hasInputAccess)
        : say(`triggers.trigger${on ? 'Activated' : 'Disabled'}`, 'success'),
    );
    void ask('applyActiveTriggers', merged);
    if (isSpeech) tell('setSpeechTriggerEnabled', { enabled: on });
  };

export interface Activation {
  activationMode: ActivationMode;
  inlineExpansionStyle: ExpansionStyle;
  inlineExpandOnPunctuation: boolean;
}

/** Answers whether all went well: then there is room for a further message. */
export const saveActivationConfig =
  (changes: Partial<Activation>): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const { user } = getState().usersReducer;
    const saved = user?.id ? await dispatch(saveTriggerSettings(user.id, changes)).catch(() => null) : null;
    if (!saved) {
      dispatch(say('triggers.errorUpdatingTrigger', 'error'));
      return false;
    }
    dispatch(say('triggers.activationModeSaved', 'success'));
    const activation = readTriggerSettings(saved);
    try {
      await resourceSyncService.applyActivationConfig(user?.id, {
        mode: activation.activationMode,
        expansionStyle: activation.inlineExpansionStyle,
        expandOnPunctuation: activation.inlineExpandOnPunctuation,
      });
      return true;
    } catch {
      dispatch(say('triggers.activationModeMatcherWarning', 'warning'));
      return false;
    }
  };
