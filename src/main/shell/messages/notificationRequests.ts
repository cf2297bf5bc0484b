import type { RequestHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import { type ShowNotification, showSystemNotification } from '#main/ports/notifications.ts';
import { assetFile } from '#main/shell/programFolder.ts';
import { bringMainWindowForward } from '#main/shell/windows/bringMainWindowForward.ts';
import { mainText } from '#main/translate.ts';

const log = logger('notifications');

/** Only the newest of those that lead to the dashboard stays. */
let takeBack: (() => void) | undefined;

const show: ShowNotification = (title, body, options) => {
  try {
    return showSystemNotification(title, body, { icon: assetFile('icons', '256x256.png'), ...options });
  } catch (error) {
    log.warn('not shown:', error);
    return () => {};
  }
};

const titleOr = (title: string | undefined) => title || mainText('mainProcess.notificationDefaultTitle');

export const notificationRequests = {
  showOsNotification({ title, message, bringToFront }) {
    const body = message || mainText('mainProcess.notificationGeneric');
    if (!bringToFront) {
      show(titleOr(title), body);
      return;
    }
    takeBack?.();
    const mine = show(titleOr(title), body, {
      clicked: bringMainWindowForward,
      button: mainText('mainProcess.trayOpen'),
      closed: () => {
        if (takeBack === mine) takeBack = undefined;
      },
    });
    takeBack = mine;
  },
  showPlainNotification({ title, body }) {
    show(titleOr(title), body ?? '');
  },
} satisfies Partial<RequestHandlers>;
