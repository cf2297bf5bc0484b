import { app, Menu, type MenuItemConstructorOptions, Tray } from 'electron';
import { logger } from '#main/log.ts';
import { assetFile } from '#main/shell/programFolder.ts';
import { quitUnlessUnsaved } from '#main/shell/quitting.ts';
import { mainText } from '#main/translate.ts';

const log = logger('tray');

let held: { icon: Tray; openAppWindow: () => void } | undefined;

export const hasTray = (): boolean => held !== undefined && !held.icon.isDestroyed();

const buildTrayMenu = (openAppWindow: () => void) => {
  const template: MenuItemConstructorOptions[] = [
    { label: mainText('mainProcess.trayOpen'), click: openAppWindow },
    { type: 'separator' },
    { label: mainText('mainProcess.trayQuit'), click: quitUnlessUnsaved },
  ];
  return Menu.buildFromTemplate(template);
};

/** Shows the tooltip and the menu in the present language. */
export const refreshTray = (): void => {
  if (!held || !hasTray()) return;
  held.icon.setToolTip(mainText('mainProcess.trayTooltip'));
  // Windows builds its menu at each right-click.
  if (process.platform !== 'win32') held.icon.setContextMenu(buildTrayMenu(held.openAppWindow));
};

/** The program lives on here when its window is closed. Does nothing when the tray exists. */
export const createTray = (openAppWindow: () => void): void => {
  if (hasTray()) return;
  try {
    const icon = new Tray(assetFile('icons', process.platform === 'darwin' ? '16x16.png' : '32x32.png'));
    held = { icon, openAppWindow };
    icon.on('click', openAppWindow);
    if (process.platform === 'win32') {
      icon.on('right-click', () => icon.popUpContextMenu(buildTrayMenu(openAppWindow)));
    }
    refreshTray();
    if (process.platform === 'darwin') void app.dock?.show();
  } catch (error) {
    log.warn('no tray:', error);
  }
};
