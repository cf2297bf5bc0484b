import { Notification } from 'electron';

interface Options {
  icon?: string;
  clicked?(): void;
  closed?(): void;
}

/** A message of the desktop, for when none of the program's windows is in sight. Answers how to take it back. */
export type ShowNotification = (title: string, body: string, options?: Options) => () => void;

export const showSystemNotification: ShowNotification = (title, body, { icon, clicked, closed } = {}) => {
  if (!Notification.isSupported()) return () => {};
  const notice = new Notification({ title, body, ...(icon && { icon }) });
  if (clicked) notice.on('click', clicked);
  if (closed) notice.on('close', closed);
  notice.show();
  return () => notice.close();
};
