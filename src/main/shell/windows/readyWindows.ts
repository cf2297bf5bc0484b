/** The windows beside the dashboard: made hidden once somebody is signed in, so that each comes up at once. */
import { type Point, screen } from 'electron';
import { isWaylandSession } from '#main/displayServer.ts';
import type { RequestHandlers, SyncHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import { isPasteLocked } from '#main/paste/pasteLock.ts';
import type { ProgramWindows } from '#main/ports/programWindows.ts';
import { systemScreenUnits } from '#main/ports/screenUnits.ts';
import { quitState } from '#main/shell/quitting.ts';
import { pause } from '#shared/pause.ts';
import { errorMessage } from '#shared/plainError.ts';
import type { SecondaryWindowsStatus, SessionProfile } from '#shared/records.ts';
import { deliverNotice } from './deliverNotice.ts';
import { centreOn } from './placement.ts';
import { hideWindow, makeWindow, pageListens } from './readyWindow.ts';
import { showWindow } from './showing.ts';
import { createSurfaceRefresh, REFRESHED_KINDS, type RefreshedKind } from './surfaceRefresh.ts';
import { READY_KINDS, type ReadyKind, windowRows } from './windowKinds.ts';
import { liveWindow, putWindow } from './windowSlots.ts';
import { stateOf } from './windowStates.ts';

const log = logger('windows');

const DRAWN_WITHIN_MS = 400;
const LOADED_WITHIN_MS = 1500;
const LISTENS_WITHIN_MS = 500;
const OTHERS_FOLLOW_MS = 2000;

const displayUnderCursor = () => screen.getDisplayNearestPoint(screen.getCursorScreenPoint());

const displayAt = ({ x, y }: Point) => {
  const place = systemScreenUnits.toUnits({ x, y, width: 0, height: 0 });
  return screen.getDisplayNearestPoint({ x: Math.round(place.x), y: Math.round(place.y) });
};

const AFTER_PASTE_MS = 150;
const isRefreshed = (kind: string): kind is RefreshedKind => REFRESHED_KINDS.includes(kind as RefreshedKind);

const isReadyKind = (kind: string): kind is ReadyKind => kind in windowRows;

export const readyWindows = () => {
  const status: SecondaryWindowsStatus = { initialized: false, initializing: false, backgroundReady: false };
  const loading = new Map<ReadyKind, Promise<unknown>>();
  let run: Promise<void> | undefined;
  let userId: unknown;

  /** There every hidden window is to be renewed; elsewhere only those that a paste has emptied. */
  const isWayland = process.platform === 'linux' && isWaylandSession();
  const hidden = (kind: ReadyKind) => () => {
    if (isWayland && isRefreshed(kind)) refreshLinuxHiddenSurface(kind);
  };

  const make = (kind: ReadyKind): Promise<unknown> => {
    if (liveWindow(kind)) return loading.get(kind) ?? Promise.resolve();
    const made = makeWindow(kind, { hidden: hidden(kind) }).finally(() => loading.delete(kind));
    loading.set(kind, made);
    return made;
  };
  const makeAll = (overlays: boolean) =>
    Promise.all(READY_KINDS.filter((kind) => Boolean(windowRows[kind].overlay) === overlays).map(make));

  const renew = async (kind: ReadyKind): Promise<void> => {
    const { session } = stateOf(kind);
    const fresh = await makeWindow(kind, { spare: true, hidden: hidden(kind) });
    const old = liveWindow(kind);
    // Somebody has opened the old one meanwhile: it stays.
    if (stateOf(kind).session !== session || old?.isVisible()) {
      fresh.destroy();
      return;
    }
    putWindow(kind, fresh);
    old?.destroy();
  };
  const { refreshLinuxHiddenSurface } = createSurfaceRefresh({
    platform: process.platform,
    sessionOf: (kind) => stateOf(kind).session,
    isVisible: (kind) => liveWindow(kind)?.isVisible(),
    isPasting: isPasteLocked,
    renew,
  });
  const tell = (state: Parameters<typeof notify<'SecondaryWindowsInitStatus'>>[2]) =>
    notify('MainWindow', 'SecondaryWindowsInitStatus', state);

  const makeOverlays = async () => {
    status.backgroundReady = false;
    try {
      await makeAll(true);
      tell({ status: 'backgroundReady' });
    } catch (error) {
      if (quitState.isQuitting) return;
      log.warn('Error loading background secondary windows', error);
      tell({ status: 'backgroundError', error: errorMessage(error) });
    }
    status.backgroundReady = true;
  };

  const init = async () => {
    status.initializing = true;
    tell({ status: 'initializing' });
    try {
      await makeAll(false);
      status.initialized = true;
      tell({ status: 'ready' });
    } catch (error) {
      // The windows go with the program.
      if (quitState.isQuitting) return;
      log.error('secondary windows:', error);
      tell({ status: 'error', error: errorMessage(error) });
    }
    status.initializing = false;
    run = undefined;
    await makeOverlays();
  };

  /** All callers share one run; nothing happens when every window is there. */
  const ensure = (): Promise<void> => {
    if (!run && status.initialized && READY_KINDS.every((kind) => liveWindow(kind))) return Promise.resolve();
    run ??= init();
    return run;
  };

  /** Only for somebody who is signed in. */
  const restore = () => void (userId !== undefined && !quitState.isQuitting && ensure());

  const open: ProgramWindows['open'] = async (kind) => {
    if (!isReadyKind(kind)) return liveWindow(kind);
    // A crash takes all of them. The others follow once this one has been shown.
    if (!liveWindow(kind)) void pause(OTHERS_FOLLOW_MS).then(restore);
    try {
      await Promise.race([make(kind), pause(LOADED_WITHIN_MS)]);
    } catch (error) {
      log.error(`${kind} could not be made:`, error);
    }
    return liveWindow(kind);
  };

  const reveal: ProgramWindows['reveal'] = async (kind, what) => {
    if (!isReadyKind(kind)) return false;
    const { notice, payload, drawn, focus = true, display = displayUnderCursor() } = what;
    const { bounds = centreOn(display, windowRows[kind].size(display)) } = what;
    const state = stateOf(kind);
    state.session += 1;
    const { session } = state;
    const window = await open(kind);
    const isCurrent = () => state.session === session && window?.isDestroyed() === false;
    if (!window || !isCurrent()) return false;
    if (notice) {
      const delivered = pageListens(window).then(() => isCurrent() && deliverNotice(kind, notice, payload));
      // On a busy computer it is shown empty, and filled soon.
      await Promise.race([delivered, pause(LISTENS_WITHIN_MS)]);
    }
    if (drawn) await Promise.race([drawn, pause(DRAWN_WITHIN_MS)]);
    if (!isCurrent()) return false;
    // It comes to where the user is; left open on another workspace it would lead them there.
    if (focus && window.isVisible() && !window.isFocused()) window.hide();
    window.setBounds(bounds);
    state.hidesOnBlur = focus && !windowRows[kind].staysOpen;
    await showWindow(window, { state, isCurrent, focus });
    return isCurrent();
  };

  /** The windows' pages still hold what belonged to the account before. */
  const followAccount = (id: unknown) => {
    if (userId !== undefined && String(userId) !== String(id)) {
      for (const kind of READY_KINDS) liveWindow(kind)?.webContents.reload();
    }
    userId = id;
  };

  const windows: ProgramWindows = {
    live: liveWindow,
    open,
    reveal,
    hide: (kind) => isReadyKind(kind) && hideWindow(kind),
    refreshAfterPaste: (kind) => isRefreshed(kind) && refreshLinuxHiddenSurface(kind, AFTER_PASTE_MS),
    keepOpen(kind, pinned) {
      if (!isReadyKind(kind)) return;
      stateOf(kind).pinned = pinned;
      liveWindow(kind)?.setAlwaysOnTop(pinned);
    },
    displays: {
      cursor: () => screen.getCursorScreenPoint(),
      underCursor: displayUnderCursor,
      at: displayAt,
      byId: (id) => screen.getAllDisplays().find((display) => display.id === id),
      matching: (bounds) => screen.getDisplayMatching(bounds),
      primary: () => screen.getPrimaryDisplay(),
    },
  };

  return {
    windows,
    restore,
    profileChanged({ id }: SessionProfile) {
      if (id === undefined) return;
      followAccount(id);
      // At the start the program knows the account before its first window is there, which comes first.
      if (liveWindow('MainWindow')) void ensure();
    },
    requests: {
      getSecondaryWindowsStatus: () => ({ ...status }),
      requestSecondaryWindowsInit: () => ensure(),
      secondaryWindowHasFocus: () => READY_KINDS.some((kind) => liveWindow(kind)?.isFocused()),
    } satisfies Partial<RequestHandlers>,
    syncs: { getSecondaryWindowsStatus: () => ({ ...status }) } satisfies Partial<SyncHandlers>,
  };
};
