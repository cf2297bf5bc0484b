import type { TriggersState } from '#shared/records.ts';

/** What may react to the keyboard right now. The user's account sets these; hotkey handlers read them. */
export const expansionSwitches = {
  /** The master switch: off until the dashboard says otherwise. */
  expansionOn: false,
  resourceHotkeyEnabled: true,
  previewHotkeyEnabled: true,
  aiEnhanceHotkeyEnabled: true,
  speechTriggerEnabled: true,
  /** The service can transcribe, and the account may use it. */
  dictationEnabled: true,
};

/** Only real booleans count; AI Enhance alone stays on unless it is clearly off. */
export const applyTriggersState = (state: TriggersState): void => {
  const { resourceTrigger, previewResourceTrigger, aiSpeechTrigger, aiEnhanceTrigger } = state;
  if (typeof resourceTrigger === 'boolean') expansionSwitches.resourceHotkeyEnabled = resourceTrigger;
  if (typeof previewResourceTrigger === 'boolean')
    expansionSwitches.previewHotkeyEnabled = previewResourceTrigger;
  if (typeof aiSpeechTrigger === 'boolean') expansionSwitches.speechTriggerEnabled = aiSpeechTrigger;
  expansionSwitches.aiEnhanceHotkeyEnabled = aiEnhanceTrigger !== false;
};
