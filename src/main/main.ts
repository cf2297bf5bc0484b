/** The program's start and its end, step by step. */
import { join } from 'node:path';
import { app, ipcMain } from 'electron';
import { waitUntil } from '#shared/waitUntil.ts';
import { joinAreas } from './areas.ts';
import { resourceCache, resourceCacheEvents } from './cache/resourceCache.ts';
import type { AllHandlers } from './handlers.ts';
import { createHotkeys } from './hotkeys/hotkeys.ts';
import { hotkeyWarning } from './hotkeys/hotkeyWarning.ts';
import { layoutUsage } from './layout/layoutUsage.ts';
import { setTandrivelDateLocale } from './output/dateLocale.ts';
import { connectPages, notify } from './pages.ts';
import { systemGlobalShortcuts } from './ports/globalShortcuts.ts';
import { systemClipboard } from './ports/systemClipboard.ts';
import { ensureLinuxX11Libs } from './ports/x11/x11Libraries.ts';
import type { Program } from './program.ts';
import { openSettingsStore } from './settingsStore.ts';
import { heldProfile } from './shell/heldProfile.ts';
import { chooseApiServer } from './shell/life/apiServer.ts';
import { checkDataFolder } from './shell/life/checkDataFolder.ts';
import { closeEverything } from './shell/life/closeEverything.ts';
import { takeUpDataOf } from './shell/life/dataOfServer.ts';
import { followSystem } from './shell/life/followSystem.ts';
import { goOnAsBefore } from './shell/life/goOnAsBefore.ts';
import { chooseRendering } from './shell/life/graphics.ts';
import { takeInstanceLock } from './shell/life/instanceLock.ts';
import { keepSession, whenThereIsRoom } from './shell/life/keepSession.ts';
import { launchAtLoginRequests, repairLinuxAutostart } from './shell/life/launchAtLogin.ts';
import { moveToApplications } from './shell/life/moveToApplications.ts';
import { noteFirstFrame } from './shell/life/noFrameWatchdog.ts';
import { openLogs } from './shell/life/openLogs.ts';
import { handleProcessEvents } from './shell/life/processHandlers.ts';
import { followQuit } from './shell/life/quitSequence.ts';
import { registerProtocolClient } from './shell/life/registerProtocolClient.ts';
import { relaunchUnderX11 } from './shell/life/relaunchUnderX11.ts';
import { relaunchWithArgs } from './shell/life/relaunchWithArgs.ts';
import { returnClipboard } from './shell/life/returnClipboard.ts';
import { answerSecondStarts } from './shell/life/secondStarts.ts';
import { setShellSwitches } from './shell/life/setShellSwitches.ts';
import { tidyMemory, tidyPages } from './shell/life/tidyMemory.ts';
import { mainWindowWith } from './shell/main-window/mainWindow.ts';
import { rememberTheme } from './shell/main-window/windowBackground.ts';
import { connectTray, createTray, refreshTray, showSwitchedOff } from './shell/menus/tray.ts';
import { notificationRequests } from './shell/messages/notificationRequests.ts';
import { preloadSyncs } from './shell/messages/preloadSyncs.ts';
import { registerHandlers } from './shell/messages/registerHandlers.ts';
import { relaySends } from './shell/messages/relaySends.ts';
import { sessionRequests, sessionSends } from './shell/messages/sessionRequests.ts';
import { systemRequests } from './shell/messages/systemRequests.ts';
import { watchToggle } from './shell/messages/watchToggle.ts';
import { windowRequests } from './shell/messages/windowRequests.ts';
import { formSends, quitProgram, quitState } from './shell/quitting.ts';
import { systemIdleSec } from './shell/systemIdleSec.ts';
import { reportMainError } from './shell/telemetry/reportMainError.ts';
import { markTelemetryReady } from './shell/telemetry/telemetryReadiness.ts';
import { emitQueuedTelemetry } from './shell/telemetry/telemetryRelay.ts';
import { isTestMode } from './shell/testMode.ts';
import { deliverNotice } from './shell/windows/deliverNotice.ts';
import { ourWindowHasRealFocus } from './shell/windows/ownFocus.ts';
import { readyWindows } from './shell/windows/readyWindows.ts';
import { senderOf } from './shell/windows/senderOf.ts';
import { watchSystemTheme } from './shell/windows/systemTheme.ts';
import { disableTouchBarGlobally, initTouchBarGuards } from './shell/windows/touchBars.ts';

const LONGEST_PASTE_MS = 500;

const userData = app.getPath('userData');

checkDataFolder(userData);
openLogs(join(userData, 'logs'));
ensureLinuxX11Libs();
setShellSwitches();
chooseRendering();
await relaunchUnderX11();

const settings = openSettingsStore(userData);
layoutUsage.initLayoutUsageStore(join(userData, 'layout-usage.json'));
const apiServer = chooseApiServer(settings, userData);
const isFirst = app.requestSingleInstanceLock();
let isDiskFull = false;
if (isFirst) {
  const sessionData = app.getPath('sessionData');
  takeUpDataOf(apiServer.named, { userData, sessionData, settings });
  isDiskFull = keepSession(sessionData);
  if (isDiskFull) whenThereIsRoom(sessionData, () => void program.relaunch([]));
}

const { createMainWindowSafely, openAppWindow } = mainWindowWith({
  settings,
  // The service can't start without room, and its page has nothing to ask.
  pageReady: () => (isDiskFull ? Promise.resolve() : apiServer.start()),
});

const hotkeys = createHotkeys({ shortcuts: systemGlobalShortcuts, refused: hotkeyWarning() });
const ready = readyWindows();
const program: Program = {
  userDataFolder: userData,
  settings,
  cache: resourceCache,
  cacheEvents: resourceCacheEvents,
  clipboard: systemClipboard,
  hotkeys,
  windows: ready.windows,
  profile: heldProfile,
  isQuitting: () => quitState.isQuitting,
  quit: quitProgram,
  async relaunch(args) {
    quitState.isQuitting = true;
    quitState.isQuitting = await relaunchWithArgs(args);
    return quitState.isQuitting;
  },
  markQuittingForUpdate: (on) => Object.assign(quitState, { isQuitting: on, isQuittingForUpdate: on }),
  ourWindowHasRealFocus,
  openDashboard: openAppWindow,
  showSwitchedOff,
  refreshTray,
  systemIdleSec,
  report: emitQueuedTelemetry,
  reportError: reportMainError,
};
const areas = joinAreas(program);
const { matcher, output } = areas.expansion;
connectTray(areas.suggest, () => goOnAsBefore(areas.turnOn, handlers));
const selfTest = isTestMode()
  ? (await import('./testmode/joinTestmode.ts')).joinTestmode(program, areas.expansion)
  : undefined;

/** Complete by its type: a message that nobody answers does not compile. */
const handlers: AllHandlers = {
  requests: {
    ...systemRequests,
    ...notificationRequests,
    ...launchAtLoginRequests,
    isServiceOwn: () => apiServer.named === '',
    isDiskFull: () => isDiskFull,
    ...windowRequests(settings),
    ...sessionRequests((profile) => {
      rememberTheme(settings, profile);
      areas.profileChanged(profile);
      ready.profileChanged(profile);
    }),
    ...ready.requests,
    ...areas.requests,
    ...selfTest?.requests,
  },
  sends: {
    ...sessionSends,
    ...relaySends,
    ...watchToggle({
      matcher,
      setAccountPrefix: matcher.readiness.setAccountPrefix,
      switched(toggle) {
        areas.switched(toggle);
        hotkeys.bindAll();
      },
    }),
    ...areas.sends,
    markTelemetryReady,
    noteFirstFrame,
    ...formSends,
  },
  syncs: { ...preloadSyncs(apiServer.address), ...ready.syncs },
};

// Every page blocks on its first questions, so the answers stand before the first window.
connectPages(deliverNotice);
registerHandlers(ipcMain, handlers, { senderOf, testMode: isTestMode() });

// Typed triggers come first and wait for nothing. On macOS keys come only to an application that is ready.
const armsNow = isFirst && process.platform !== 'darwin';
if (armsNow) areas.rearm();
// The server and the first window come up side by side. A second start must leave the first one's alone.
if (isFirst && !isDiskFull) void apiServer.start();

/** What is typed while the program starts is heard between its steps; a snippet on its way needs the event loop for itself. */
const keysFirst = async () => {
  await new Promise(setImmediate);
  await waitUntil(() => !matcher.isPasting(), 5, LONGEST_PASTE_MS);
};

const onAppReady = async () => {
  setTandrivelDateLocale(app.getSystemLocale());
  initTouchBarGuards();
  disableTouchBarGlobally();
  if (moveToApplications()) return;
  createTray(openAppWindow);
  handleProcessEvents();
  if (!takeInstanceLock()) {
    app.quit();
    return;
  }
  followQuit({
    finish: () => returnClipboard(systemClipboard, output.flushPendingClipboardRestore),
    close: () => {
      areas.stop();
      selfTest?.stop();
      resourceCache.close();
      // Both end side by side.
      apiServer.stop();
      closeEverything(matcher);
    },
  });
  repairLinuxAutostart();
  if (!armsNow) areas.rearm();
  areas.started();
  await keysFirst();
  goOnAsBefore(areas.goOn, handlers);
  await keysFirst();
  answerSecondStarts(openAppWindow);
  createMainWindowSafely('app-ready');
  watchSystemTheme();
  matcher.setOnKeyboardBlocked(() => notify('MainWindow', 'KeyboardBlockedNotice'));
  const onSessionTransition = followSystem(matcher, ready.restore);
  areas.onSessionChange(() => onSessionTransition('session-change'));
  registerProtocolClient();
  tidyMemory(systemIdleSec);
  tidyPages(systemIdleSec);
};

// The program lives on in the tray, also when its window was lost.
app.on('window-all-closed', () => {});
process.once('exit', apiServer.stop);

// Not awaited: the shell gets ready only once this module has run to its end.
void app.whenReady().then(keysFirst).then(onAppReady);
