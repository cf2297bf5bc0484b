/** The icon under which the program lives on when its window is closed. It shows whether snippets expand. */
import { app, Menu, Tray } from 'electron';
import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import { assetFile } from '#main/shell/programFolder.ts';
import { quitUnlessUnsaved } from '#main/shell/quitting.ts';
import { mainText } from '#main/translate.ts';
import type { SuggestFlags } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';
import { offIcon } from './offIcon.ts';
import { type TrayFlag, trayMenu } from './trayMenu.ts';

const log = logger('tray');

const LOOK_AGAIN_MS = 2000;
const LOOKS = 60;

interface Suggest {
  getSuggestionFlags(): Pick<SuggestFlags, TrayFlag>;
  setSuggestionFlags(flags: Partial<SuggestFlags>): void;
}

let held: { icon: Tray; openAppWindow: () => void } | undefined;
let suggest: Suggest | undefined;
let turnOnAsBefore = () => {};
let isOff = false;
const timers = timerBag();
let looksLeft = LOOKS;

export const hasTray = (): boolean => held !== undefined && !held.icon.isDestroyed();

const usualIcon = () => assetFile('icons', process.platform === 'darwin' ? '16x16.png' : '32x32.png');

const readFlags = (): Record<TrayFlag, boolean> => {
  try {
    const { suggestions = true, recall = true } = suggest?.getSuggestionFlags() ?? {};
    return { suggestions, recall };
  } catch {
    return { suggestions: true, recall: true };
  }
};

const setFlag = (flag: TrayFlag, on: boolean) => {
  try {
    suggest?.setSuggestionFlags({ [flag]: on });
  } catch (error) {
    log.warn('tray suggest toggle', error);
  }
  notify('MainWindow', 'SuggestFlagsNotice', { [flag]: on });
  refreshTray();
};

const buildTrayMenu = (openAppWindow: () => void) =>
  Menu.buildFromTemplate(
    trayMenu({
      text: (key) => mainText(`mainProcess.${key}`),
      isOff,
      flags: readFlags(),
      turnOn() {
        openAppWindow();
        notify('MainWindow', 'TurnOnRequest', { source: 'tray' });
        turnOnAsBefore();
      },
      open: openAppWindow,
      setFlag,
      quit: quitUnlessUnsaved,
    }),
  );

/** Shows the tooltip and the menu in the present language and state. */
export const refreshTray = (): void => {
  if (!held || !hasTray()) return;
  held.icon.setToolTip(mainText(isOff ? 'mainProcess.trayTooltipOff' : 'mainProcess.trayTooltip'));
  // Windows builds its menu at each right-click.
  if (process.platform !== 'win32') held.icon.setContextMenu(buildTrayMenu(held.openAppWindow));
};

const showState = () => {
  if (!held || !hasTray()) return;
  try {
    held.icon.setImage((isOff && offIcon()) || usualIcon());
    refreshTray();
  } catch (error) {
    log.warn('switch state not applied:', error);
  }
};

export const showSwitchedOff = (off: boolean): void => {
  if (off === isOff) return;
  isOff = off;
  showState();
};

/**
 * The menu switches the suggestions, and follows when they are switched elsewhere. Expansion is the dashboard's, which
 * may still wait for its server: then it goes on as it was when it was switched off.
 */
export const connectTray = (next: Suggest, turnOn: () => void): void => {
  suggest = next;
  turnOnAsBefore = turnOn;
  refreshTray();
};

/** Does nothing when the tray exists. */
export const createTray = (openAppWindow: () => void): void => {
  if (hasTray()) return;
  try {
    const icon = new Tray(usualIcon());
    held = { icon, openAppWindow };
    icon.on('click', openAppWindow);
    if (process.platform === 'win32') {
      icon.on('right-click', () => icon.popUpContextMenu(buildTrayMenu(openAppWindow)));
    }
    if (isOff) showState();
    else refreshTray();
    if (process.platform === 'darwin') void app.dock?.show();
  } catch (error) {
    if (timers.has('look')) return;
    if (looksLeft === LOOKS) log.warn('no tray:', error);
    // The desktop starts the program at login, perhaps before its own panel: without an icon nobody would find it.
    looksLeft -= 1;
    if (looksLeft > 0) timers.after('look', LOOK_AGAIN_MS, () => createTray(openAppWindow));
  }
};
