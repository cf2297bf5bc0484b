/** Hotkeys by the names of the keys that this computer has. */
import { windowBridge } from '../foundation/bridge.ts';

export const hotkeyLabel = <Label extends string | null | undefined>(label: Label): Label | string => {
  if (!label) return label;
  return windowBridge()?.isMacOs === true
    ? label.replaceAll('CommandOrControl', 'Command').replaceAll('Alt', 'Option')
    : label.replaceAll('CommandOrControl', 'Ctrl');
};

/** Changes the names in place. */
export const labelHotkeys = <Trigger extends { name: string }>(triggers: Trigger[]): Trigger[] => {
  for (const trigger of triggers) trigger.name = hotkeyLabel(trigger.name);
  return triggers;
};

/** Linux desktops switch the input language with Alt+Shift, so the main process takes another chord. */
export const getEffectiveAiEnhanceHotkey = <Hotkey>(hotkey: Hotkey): Hotkey | string => {
  if (typeof hotkey !== 'string' || windowBridge()?.platform !== 'linux') return hotkey;
  return /alt\+shift|shift\+alt/i.test(hotkey.replace(/\s/g, '')) ? 'Ctrl+Alt+K' : hotkey;
};
