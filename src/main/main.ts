/** The program's start and its end, step by step. */
import { join } from 'node:path';
import { app, globalShortcut, ipcMain } from 'electron';
import { cacheHandlers } from './cache/cacheHandlers.ts';
import { resourceCache, resourceCacheEvents } from './cache/resourceCache.ts';
import { joinExpansion } from './expansion.ts';
import type { AllHandlers } from './handlers.ts';
import { layoutUsage } from './layout/layoutUsage.ts';
import { setTandrivelDateLocale } from './output/dateLocale.ts';
import { connectPages, notify } from './pages.ts';
import { systemClipboard } from './ports/systemClipboard.ts';
import { ensureLinuxX11Libs } from './ports/x11Libraries.ts';
import { chooseApiServer } from './shell/apiServer.ts';
import { besides } from './shell/besides.ts';
import { captureRecords } from './shell/captureRecords.ts';
import { clipboardRequests } from './shell/clipboardRequests.ts';
import { closeEverything } from './shell/closeEverything.ts';
import { deliverNotice } from './shell/deliverNotice.ts';
import { followSystem } from './shell/followSystem.ts';
import { chooseRendering } from './shell/graphics.ts';
import { takeInstanceLock } from './shell/instanceLock.ts';
import { laterRequests, laterSends, laterSyncs } from './shell/laterAnswers.ts';
import { mainWindowWith } from './shell/mainWindow.ts';
import { moveToApplications } from './shell/moveToApplications.ts';
import { noteFirstFrame } from './shell/noFrameWatchdog.ts';
import { openLogs } from './shell/openLogs.ts';
import { ourWindowHasRealFocus } from './shell/ownFocus.ts';
import { preloadSyncs } from './shell/preloadSyncs.ts';
import { handleProcessEvents } from './shell/processHandlers.ts';
import { followQuit } from './shell/quitSequence.ts';
import { registerHandlers } from './shell/registerHandlers.ts';
import { registerProtocolClient } from './shell/registerProtocolClient.ts';
import { relaunchUnderX11 } from './shell/relaunchUnderX11.ts';
import { relaySends } from './shell/relaySends.ts';
import { returnClipboard } from './shell/returnClipboard.ts';
import { answerSecondStarts } from './shell/secondStarts.ts';
import { senderOf } from './shell/senderOf.ts';
import { sessionRequests, sessionSends } from './shell/sessionRequests.ts';
import { setShellSwitches } from './shell/setShellSwitches.ts';
import { openSettingsStore } from './shell/settingsStore.ts';
import { systemIdleSec } from './shell/systemIdleSec.ts';
import { systemRequests } from './shell/systemRequests.ts';
import { watchSystemTheme } from './shell/systemTheme.ts';
import { markTelemetryReady } from './shell/telemetryReadiness.ts';
import { emitQueuedTelemetry } from './shell/telemetryRelay.ts';
import { isTestMode } from './shell/testMode.ts';
import { disableTouchBarGlobally, initTouchBarGuards } from './shell/touchBars.ts';
import { createTray } from './shell/tray.ts';
import { watchToggle } from './shell/watchToggle.ts';
import { windowRequests } from './shell/windowRequests.ts';

const userData = app.getPath('userData');

openLogs(join(userData, 'logs'));
ensureLinuxX11Libs();
setShellSwitches();
chooseRendering();
await relaunchUnderX11();

const settings = openSettingsStore(userData);
layoutUsage.initLayoutUsageStore(join(userData, 'layout-usage.json'));
const apiServer = chooseApiServer(settings, userData);
// The server and the first window come up side by side. A second start must leave the first one's alone.
if (app.requestSingleInstanceLock()) void apiServer.start();

const { createMainWindowSafely, openAppWindow } = mainWindowWith({ settings, pageReady: apiServer.start });

const expansion = joinExpansion({
  cache: resourceCache,
  cacheEvents: resourceCacheEvents,
  ourWindowHasRealFocus,
  systemIdleSec,
  report: emitQueuedTelemetry,
});
const { matcher, output } = expansion;

/** Complete by its type: a message that nobody answers does not compile. */
const handlers: AllHandlers = {
  requests: besides(laterRequests, {
    ...systemRequests,
    ...windowRequests(settings),
    ...sessionRequests,
    ...cacheHandlers({
      userDataFolder: userData,
      settings,
      // It rebuilds its triggers, which are none now.
      libraryCleared: matcher.disarmDemo,
    }),
    ...expansion.requests,
    ...clipboardRequests(systemClipboard, captureRecords(systemClipboard)),
  }),
  sends: besides(laterSends, {
    ...sessionSends,
    ...relaySends,
    ...watchToggle({
      matcher,
      setAccountPrefix: matcher.readiness.setAccountPrefix,
      releaseGlobalShortcuts: () => globalShortcut.unregisterAll(),
    }),
    markTelemetryReady,
    noteFirstFrame,
  }),
  syncs: besides(laterSyncs, preloadSyncs(apiServer.address)),
};

// Every page blocks on its first questions, so the answers stand before the first window.
connectPages(deliverNotice);
registerHandlers(ipcMain, handlers, { senderOf, testMode: isTestMode() });

const onAppReady = () => {
  setTandrivelDateLocale(app.getSystemLocale());
  initTouchBarGuards();
  disableTouchBarGlobally();
  if (moveToApplications()) return;
  createTray(openAppWindow);
  handleProcessEvents();
  app.on('activate', openAppWindow);
  if (!takeInstanceLock()) {
    app.quit();
    return;
  }
  followQuit({
    finish: () => returnClipboard(systemClipboard, output.flushPendingClipboardRestore),
    close: () => {
      resourceCache.close();
      closeEverything(matcher);
    },
  });
  answerSecondStarts();
  createMainWindowSafely('app-ready');
  watchSystemTheme();
  matcher.setOnKeyboardBlocked(() => notify('MainWindow', 'KeyboardBlockedNotice'));
  followSystem(matcher);
  registerProtocolClient();
};

// The program lives on in the tray, also when its window was lost.
app.on('window-all-closed', () => {});
process.once('exit', apiServer.stop);

// Not awaited: the shell gets ready only once this module has run to its end.
void app.whenReady().then(onAppReady);
