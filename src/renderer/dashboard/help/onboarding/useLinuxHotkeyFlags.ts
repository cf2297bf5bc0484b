import { useSyncExternalStore } from 'react';
import { LINUX_HOTKEY_FLAGS_EVENT } from '#renderer/dashboard/expansion/triggers/hotkeyHazards.ts';
import { readStored } from '#renderer/foundation/storedValue.ts';

const subscribe = (listener: () => void) => {
  window.addEventListener(LINUX_HOTKEY_FLAGS_EVENT, listener);
  return () => window.removeEventListener(LINUX_HOTKEY_FLAGS_EVENT, listener);
};
const isSet = (key: string) => () => readStored(key) === 'true';
const isPureWayland = isSet('linuxPureWayland');
const isHotkeyUnsupported = isSet('hotkeyLinuxUnsupported');

/** What this Linux session keeps to itself. */
export const useLinuxHotkeyFlags = () => ({
  pureWayland: useSyncExternalStore(subscribe, isPureWayland),
  hotkeyUnsupported: useSyncExternalStore(subscribe, isHotkeyUnsupported),
});
