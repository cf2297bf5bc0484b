/** Makes one of the windows that are kept ready, hidden until it is needed. */
import { BrowserWindow, nativeTheme, screen } from 'electron';
import { logger } from '#main/log.ts';
import { assetFile } from '#main/shell/programFolder.ts';
import { quitState } from '#main/shell/quitting.ts';
import { mainText } from '#main/translate.ts';
import { pause } from '#shared/pause.ts';
import { afterBlur } from './blurRule.ts';
import { guardNavigation } from './guardNavigation.ts';
import { pageAddress } from './ownPages.ts';
import { pagePreferences } from './pagePreferences.ts';
import { centreOn } from './placement.ts';
import { type ReadyKind, windowRows } from './windowKinds.ts';
import { dropWindow, liveWindow, putWindow } from './windowSlots.ts';
import { stateOf } from './windowStates.ts';

const log = logger('windows');

const LOAD_TRIES = 5;
const LOAD_PAUSE_MS = 500;
const RECENTRE_PAUSE_MS = 200;

const displayUnderCursor = () => screen.getDisplayNearestPoint(screen.getCursorScreenPoint());

export const hideWindow = (kind: ReadyKind): void => {
  const window = liveWindow(kind);
  const state = stateOf(kind);
  state.session += 1;
  if (!window?.isVisible()) return;
  if (process.platform === 'win32' && windowRows[kind].handsBack) window.minimize();
  window.hide();
  windowRows[kind].left?.();
};

const followBlur = (kind: ReadyKind, window: BrowserWindow) => {
  const state = stateOf(kind);
  const leave = () => {
    if (window.isDestroyed() || !window.isVisible()) return;
    const next = afterBlur(state, Date.now(), windowRows[kind].awayMs);
    if (next === 'hide') hideWindow(kind);
    if (typeof next === 'string') return;
    const { session } = state;
    setTimeout(() => {
      const unused = state.session === session && !window.isDestroyed() && !window.isFocused();
      if (unused && Date.now() >= state.graceUntil) hideWindow(kind);
    }, next.lookAgainInMs);
  };
  window.on('blur', leave);
};

/** Dragged onto another display it takes the size and the place that it would have opened with there. */
const followDisplay = (kind: ReadyKind, window: BrowserWindow) => {
  let lastId: number | undefined;
  let settling = false;

  const look = () => {
    if (settling || window.isDestroyed() || !window.isVisible()) return;
    const { x, y } = window.getBounds();
    const display = screen.getDisplayNearestPoint({ x, y });
    const changed = lastId !== undefined && lastId !== display.id;
    lastId = display.id;
    if (!changed) return;
    window.setBounds(centreOn(display, windowRows[kind].size(display)));
    settle();
  };
  /** The desktop still tells of the place before while the program moves the window. */
  const settle = () => {
    settling = true;
    setTimeout(() => {
      settling = false;
      look();
    }, RECENTRE_PAUSE_MS);
  };

  window.on('show', () => {
    const { x, y } = window.getBounds();
    lastId = screen.getDisplayNearestPoint({ x, y }).id;
    settle();
  });
  window.on('move', look);
};

const construct = (kind: ReadyKind): BrowserWindow => {
  const { overlay = false, title, size, least, options } = windowRows[kind];
  const display = displayUnderCursor();
  const smallest = least?.(display);
  return new BrowserWindow({
    ...centreOn(display, size(display)),
    ...(title && { title: mainText(`mainProcess.${title}`) }),
    icon: assetFile('icons', '256x256.png'),
    show: false,
    frame: false,
    autoHideMenuBar: true,
    focusable: !overlay,
    alwaysOnTop: overlay,
    skipTaskbar: overlay,
    // Whether the user can resize it: each display gives it the size that fits.
    resizable: smallest !== undefined,
    minWidth: smallest?.width,
    minHeight: smallest?.height,
    fullscreenable: false,
    // What shows until the page has painted.
    backgroundColor: nativeTheme.shouldUseDarkColors ? '#353a40' : '#f6f6f6',
    ...options,
    webPreferences: {
      ...pagePreferences(),
      spellcheck: !overlay,
      // The window is shown with what it painted while it was hidden.
      backgroundThrottling: false,
    },
  });
};

/** Its page stands still while nobody sees it. */
const tellWhetherSeen = (window: BrowserWindow) => {
  const tell = () => {
    const code = `document.documentElement.toggleAttribute('data-unseen', ${!window.isVisible()})`;
    void window.webContents.executeJavaScript(code).catch(() => {});
  };
  window.on('show', tell);
  window.on('hide', tell);
  // It may be loaded anew.
  window.webContents.on('dom-ready', tell);
};

const load = async (window: BrowserWindow, address: string) => {
  for (let tries = 1; ; tries += 1) {
    try {
      await window.loadURL(address);
      return;
    } catch (error) {
      if (window.isDestroyed() || tries === LOAD_TRIES) throw error;
      await pause(LOAD_PAUSE_MS);
    }
  }
};

const LISTENING = `new Promise((done) => {
  const look = () => (document.documentElement.dataset.listening ? done() : setTimeout(look, 10));
  look();
})`;

/** What it is sent before is lost: the application's code comes after the page. */
export const pageListens = (window: BrowserWindow): Promise<unknown> =>
  window.webContents.executeJavaScript(LISTENING).catch(() => {});

interface Making {
  /** The new window is to take another one's place later: it takes no slot yet. */
  spare?: boolean;
  hidden?(): void;
}

/** Resolves when its page has loaded. */
export const makeWindow = async (kind: ReadyKind, { spare, hidden }: Making = {}): Promise<BrowserWindow> => {
  const { overlay, centred, page } = windowRows[kind];
  const window = construct(kind);
  if (!spare) putWindow(kind, window);
  if (hidden) window.on('hide', hidden);
  guardNavigation(window.webContents);
  if (overlay) {
    window.setAlwaysOnTop(true, 'screen-saver');
    window.setVisibleOnAllWorkspaces(true, { visibleOnFullScreen: true });
  }
  if (centred) followDisplay(kind, window);
  followBlur(kind, window);
  tellWhetherSeen(window);
  window.on('close', (event) => {
    if (quitState.isQuitting) return;
    event.preventDefault();
    hideWindow(kind);
  });
  window.on('closed', () => dropWindow(kind, window));
  window.webContents.on('render-process-gone', (_event, { reason }) => {
    log.warn(`the page of ${kind} is gone (${reason}): the window is made anew when it is needed`);
    window.destroy();
  });
  await load(window, pageAddress(page));
  return window;
};
