import type { NoticePayload } from '#shared/messages.ts';
import { setSnackbarMessage } from '../../foundation/actions/setSnackbarMessage.ts';
import { authService } from '../../foundation/authService.ts';
import type { AppAction } from '../../foundation/slices/slice.ts';
import { tDirect } from '../../foundation/translation.tsx';

/** Fired at the window when it has become known that this session keeps hotkeys to itself. */
export const LINUX_HOTKEY_FLAGS_EVENT = 'linux-hotkey-flags';

export const markLinuxHotkeyUnsupported = (isPureWayland: boolean): void => {
  try {
    authService.setLocalStorageItem('hotkeyLinuxUnsupported', true);
    authService.setLocalStorageItem('linuxPureWayland', Boolean(isPureWayland));
  } catch {
    // The hotkey choices stay as they are.
  }
  window.dispatchEvent(new Event(LINUX_HOTKEY_FLAGS_EVENT));
};

/** The program has found another way to the keys. */
export const clearLinuxHotkeyUnsupportedFlags = (): void => {
  authService.removeLocalStorageItem('hotkeyLinuxUnsupported');
  authService.removeLocalStorageItem('linuxPureWayland');
  window.dispatchEvent(new Event(LINUX_HOTKEY_FLAGS_EVENT));
};

type Failure = Partial<NoticePayload<'HotkeyRegistrationFailure'>>;

const messageKey = ({ taken, isPureWayland, isWayland }: Failure): string => {
  if (taken) return 'header.triggerHotkeyTaken';
  if (isPureWayland) return 'header.triggerHotkeyPureWayland';
  return isWayland ? 'header.triggerHotkeyWayland' : 'header.triggerLinuxUnsupported';
};

/** The warning that a hotkey of the user's will do nothing. */
export const reportHotkeyFailure = (failure: Failure): AppAction => {
  const { kind = 'resource', hotkey = '', isWayland, isPureWayland } = failure;
  if (isWayland) markLinuxHotkeyUnsupported(isPureWayland === true);
  const values = { kind: tDirect(`header.triggerKind.${kind}`), hotkey };
  return setSnackbarMessage(tDirect(messageKey(failure), values), 'warning');
};
