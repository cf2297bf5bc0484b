import { authService } from '#renderer/foundation/authService.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import icon from '../../../../../assets/icons/128x128.png';

let shown: Notification | null = null;

/** A notification of this window's own, as far as the user wants any. A newer one takes the place of the last. */
export const showPageNotification = async (body: string): Promise<void> => {
  try {
    if (!authService.stringToBoolean(authService.getLocalStorageItem('enableNotifications'))) return;
    if ((await Notification.requestPermission()) !== 'granted') return;
    shown?.close();
    shown = new Notification(tDirect('app.snippetNotification'), { body, icon });
  } catch {
    // The snackbar says the same.
  }
};
