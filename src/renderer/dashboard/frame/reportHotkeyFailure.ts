import type { NoticePayload } from '#shared/messages.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { setSnackbarMessage } from '../../foundation/actions/setSnackbarMessage.ts';
import type { AppAction } from '../../foundation/slices/slice.ts';
import { tDirect } from '../../foundation/translation.tsx';
import { markLinuxHotkeyUnsupported } from '../expansion/triggers/hotkeyHazards.ts';

type Failure = Partial<NoticePayload<'HotkeyRegistrationFailure'>>;

const messageKey = ({ taken, isPureWayland, isWayland }: Failure): TextKey => {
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
