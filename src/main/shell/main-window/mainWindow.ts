/** The dashboard: the one ordinary window, which lives on hidden when it is closed. */
import { app, BrowserWindow, screen } from 'electron';
import { logger } from '#main/log.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import { isSignedIn } from '#main/shell/heldProfile.ts';
import { mainWindowHidden, mainWindowShown } from '#main/shell/life/noFrameWatchdog.ts';
import { rebuildAppMenu } from '#main/shell/menus/rebuildAppMenu.ts';
import { createTray, hasTray } from '#main/shell/menus/tray.ts';
import { assetFile } from '#main/shell/programFolder.ts';
import { quitState, quitUnlessUnsaved, unsavedForm } from '#main/shell/quitting.ts';
import { sendTelemetry } from '#main/shell/telemetry/telemetryRelay.ts';
import { isTestMode } from '#main/shell/testMode.ts';
import { bringMainWindowForward } from '#main/shell/windows/bringMainWindowForward.ts';
import { guardNavigation } from '#main/shell/windows/guardNavigation.ts';
import { pageAddress } from '#main/shell/windows/ownPages.ts';
import { pagePreferences } from '#main/shell/windows/pagePreferences.ts';
import { dropWindow, liveWindow, putWindow } from '#main/shell/windows/windowSlots.ts';
import { mainText } from '#main/translate.ts';
import { askCloseNotice } from './askCloseNotice.ts';
import { closeAction } from './closeRule.ts';
import { revivePage } from './revivePage.ts';
import { windowBackground } from './windowBackground.ts';

const log = logger('MAIN');

/** At login the desktop's panel may come later than the program. */
const TRAY_WITHIN_MS = 10_000;

interface MainWindowNeeds {
  settings: SettingsStore;
  /** Settles when the page may load. */
  pageReady(): Promise<void>;
}

const address = () => {
  const page = pageAddress('dashboard');
  const route = isTestMode() ? process.env.ZQ_TEST_ROUTE : undefined;
  if (!route) return page;
  const withRoute = `${page}#/${route.replace(/^#?\/?/, '')}`;
  log.info('[test-mode] booting the main window on', withRoute);
  return withRoute;
};

/** With less room no snippet could be written; a smaller screen gives what it has. */
const smallestSize = ({ width, height }: Electron.Size) => ({
  minWidth: Math.min(width, Math.max(640, Math.round(0.3 * width))),
  minHeight: Math.min(height, Math.max(480, Math.round(0.5 * height))),
});

const open = (settings: SettingsStore, hidden: boolean) => {
  const { width, height } = screen.getPrimaryDisplay().workAreaSize;
  return new BrowserWindow({
    title: mainText('mainProcess.windowTitleMain'),
    icon: assetFile('icons', '256x256.png'),
    width,
    height,
    ...smallestSize({ width, height }),
    show: !hidden,
    // What shows until the page has painted.
    backgroundColor: windowBackground(settings),
    webPreferences: pagePreferences(),
  });
};

/** It has been on the screen since it was made: whoever has put it away or gone elsewhere meanwhile is left alone. */
const noteReady = (window: BrowserWindow) => {
  if (process.platform === 'darwin') void app.dock?.show();
  if (process.platform !== 'win32' || !window.isVisible() || window.isMinimized()) return;
  // Windows keeps a program that starts behind the one in front.
  window.setAlwaysOnTop(true);
  window.show();
  window.focus();
  window.moveTop();
  setTimeout(() => !window.isDestroyed() && window.setAlwaysOnTop(false), 300);
};

/** Where no icon leads to a hidden window, it waits in the desktop's list of windows. */
const showWithoutTray = (window: BrowserWindow) => {
  if (!hasTray() && !window.isDestroyed() && !window.isVisible()) window.minimize();
};

export const mainWindowWith = ({ settings, pageReady }: MainWindowNeeds) => {
  let asking = false;
  /** The window stays hidden after a start at login, until somebody asks for it. */
  let startsHidden = process.argv.includes('--hidden');

  const hideToTray = (window: BrowserWindow) => {
    createTray(openAppWindow);
    if (!hasTray()) {
      window.minimize();
      return;
    }
    window.setSkipTaskbar(true);
    window.hide();
  };

  const ask = async (window: BrowserWindow): Promise<boolean> => {
    asking = true;
    try {
      createTray(openAppWindow);
      return await askCloseNotice(window, settings, hasTray());
    } catch (error) {
      log.warn('close notice failed:', error);
      return false;
    } finally {
      asking = false;
    }
  };

  const close = async (window: BrowserWindow, event: { preventDefault(): void }) => {
    const action = closeAction({
      isQuitting: quitState.isQuitting,
      platform: process.platform,
      address: window.webContents.getURL(),
      signedIn: isSignedIn(),
      closeButtonQuits: settings.get('closeButtonQuits') === true,
      closeNoticeHidden: isTestMode() || settings.get('closeNoticeHidden') === true,
    });
    if (action === 'close') return;
    event.preventDefault();
    if (action === 'hide') {
      window.setSkipTaskbar(false);
      await app.dock?.show();
      window.hide();
      return;
    }
    if (asking) return;
    if (action === 'quit' || (action === 'ask' && (await ask(window)))) quitUnlessUnsaved();
    else hideToTray(window);
  };

  const noteMinimize = () => {
    createTray(openAppWindow);
    if (settings.get('telemetry_minimize_done')) return;
    settings.set('telemetry_minimize_done', true);
    sendTelemetry('window_minimized_first_time');
  };

  const follow = (window: BrowserWindow) => {
    const page = window.webContents;
    const isLoading = () => !page.isDestroyed() && page.isLoading();
    window.on('close', (event) => void close(window, event));
    window.on('minimize', noteMinimize);
    window.on('show', () => {
      window.setSkipTaskbar(false);
      mainWindowShown(isLoading);
    });
    window.on('hide', mainWindowHidden);
    // Nor does a minimised window present a frame.
    window.on('minimize', mainWindowHidden);
    window.on('restore', () => mainWindowShown(isLoading));
    // A window that is made visible tells nobody.
    if (window.isVisible()) mainWindowShown(isLoading);
    let isShown = window.isVisible();
    window.on('show', () => {
      isShown = true;
    });
    window.on('hide', () => {
      isShown = false;
    });
    window.on('closed', () => {
      dropWindow('MainWindow', window);
      mainWindowHidden();
      startsHidden = !isShown;
      if (!quitState.isQuitting) replaceWindow();
    });
    page.on('console-message', ({ level, message, lineNumber, sourceId }) => {
      if (level === 'warning' || level === 'error') log.error('[RENDERER]', message, lineNumber, sourceId);
    });
    // Hotkeys ask this page for their snippets, also while nobody sees it.
    const revive = revivePage(() => !quitState.isQuitting && !window.isDestroyed() && page.reload());
    page.on('render-process-gone', (_event, details) => {
      log.error('[RENDERER CRASHED]', details);
      if (details.reason !== 'clean-exit') revive();
    });
    page.on('did-fail-load', (_event, errorCode, errorDescription, validatedURL) =>
      log.error('[RENDERER LOAD FAIL]', { errorCode, errorDescription, validatedURL }),
    );
    // A page that starts anew has no form yet.
    page.on('did-navigate', () => {
      unsavedForm.open = false;
    });
    guardNavigation(page);
  };

  const load = async (window: BrowserWindow) => {
    await pageReady();
    try {
      await window.loadURL(address());
    } catch (error) {
      const { code } = error as { code?: string };
      if (code !== 'ERR_ABORTED' && code !== 'ERR_FAILED') throw error;
      log.warn('Main window loadURL did not finish cleanly (benign, page still shown):', code, address());
    }
  };

  /** Call it only while there is no main window. */
  const createWindow = async (): Promise<void> => {
    const hidden = startsHidden;
    const window = open(settings, hidden);
    putWindow('MainWindow', window);
    follow(window);
    rebuildAppMenu();
    if (hidden) {
      // As large as the screen, it would else have its title above it.
      window.once('show', () => window.maximize());
      setTimeout(() => showWithoutTray(window), TRAY_WITHIN_MS).unref();
    } else {
      window.once('ready-to-show', () => noteReady(window));
      window.maximize();
    }
    await load(window);
  };

  const createMainWindowSafely = (reason: string): void => {
    createWindow().catch((error: unknown) => log.error(`createWindow rejected (${reason}):`, error));
  };

  /** With the browser behind them all windows are lost; hotkeys and the library need this one. */
  const replaceWindow = revivePage(() => {
    if (!quitState.isQuitting && !liveWindow('MainWindow')) createMainWindowSafely('lost');
  });

  const openAppWindow = (): void => {
    if (bringMainWindowForward()) return;
    startsHidden = false;
    createMainWindowSafely('activate');
  };

  return { createMainWindowSafely, openAppWindow };
};
