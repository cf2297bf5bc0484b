import type { IpcMainEvent, IpcMainInvokeEvent } from 'electron';
import type { Sender } from '#main/handlers.ts';
import { isOwnPage } from './ownPages.ts';
import { liveWindows } from './windowSlots.ts';

/** The window whose page speaks; nothing for a frame inside it, a foreign page or an unknown window. */
export const senderOf = ({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): Sender | null => {
  if (!senderFrame || senderFrame.parent || !isOwnPage(senderFrame.url)) return null;
  const [window] = liveWindows().find(([, { webContents }]) => webContents.id === sender.id) ?? [];
  return window ? { window } : null;
};
