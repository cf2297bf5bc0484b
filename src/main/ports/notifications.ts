import { Notification } from 'electron';

interface Options {
  icon?: string;
  clicked?(): void;
  /** Says what a click does. Some Linux desktops hear of clicks only on a button. */
  button?: string;
  closed?(): void;
  shown?(): void;
  /** The desktop refused it. */
  failed?(error: string): void;
}

/** A message of the desktop, for when none of the program's windows is in sight. Answers how to take it back. */
export type ShowNotification = (title: string, body: string, options?: Options) => () => void;

export const showSystemNotification: ShowNotification = (title, body, options = {}) => {
  const { icon, clicked, button, closed, shown, failed } = options;
  if (!Notification.isSupported()) return () => {};
  const notice = new Notification({
    title,
    body,
    ...(icon && { icon }),
    ...(button && process.platform === 'linux' && { actions: [{ type: 'button', text: button }] }),
  });
  if (clicked) notice.on('click', clicked);
  if (closed) notice.on('close', closed);
  if (shown) notice.on('show', shown);
  if (failed) notice.on('failed', (_event, error) => failed(error));
  notice.show();
  return () => notice.close();
};
