/** The desktop's notice that expansion is off. A click on it brings the dashboard, which then switches it on. */
import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import type { ShowNotification } from '#main/ports/notifications.ts';
import { mainText } from '#main/translate.ts';

const log = logger('offReminder');

export type OffNoticeReason = 'typed' | 'launch';

interface Needs {
  isExpansionOn(): boolean;
  showNotification: ShowNotification;
  icon: string;
  bringForward(): void;
}

export const createOffNotice = ({ isExpansionOn, showNotification, icon, bringForward }: Needs) => {
  let takeBack: (() => void) | undefined;

  const hide = () => {
    takeBack?.();
    takeBack = undefined;
  };
  const turnOn = () => {
    bringForward();
    notify('MainWindow', 'TurnOnRequest', { source: 'off_reminder' });
  };

  return {
    hide,
    show(reason: OffNoticeReason): void {
      if (isExpansionOn()) return;
      hide();
      const body = reason === 'typed' ? 'mainProcess.offReminderTyped' : 'mainProcess.offReminderLaunch';
      try {
        takeBack = showNotification(mainText('mainProcess.offReminderTitle'), mainText(body), {
          icon,
          clicked: turnOn,
          button: mainText('mainProcess.trayTurnOn'),
          shown: () => log.info(`notification: system reports it shown (${reason})`),
          failed: (error) => log.warn(`notification: system failed to show it (${reason}): ${error}`),
        });
        log.info(`notification requested (${reason})`);
      } catch (error) {
        log.warn('notification failed:', error);
      }
    },
  };
};
