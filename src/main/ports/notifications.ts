import { Notification } from 'electron';

/** A message of the desktop, for when none of the program's windows is in sight. */
export type ShowNotification = (title: string, body: string) => void;

export const showSystemNotification: ShowNotification = (title, body) => {
  if (Notification.isSupported()) new Notification({ title, body }).show();
};
