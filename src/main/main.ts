/** The program's start and its end, step by step. */
import { join } from 'node:path';
import { app, ipcMain } from 'electron';
import type { AllHandlers } from './handlers.ts';
import { setTandrivelDateLocale } from './output/dateLocale.ts';
import { connectPages } from './pages.ts';
import { systemClipboard } from './ports/systemClipboard.ts';
import { ensureLinuxX11Libs } from './ports/x11Libraries.ts';
import { chooseApiServer } from './shell/apiServer.ts';
import { captureRecords } from './shell/captureRecords.ts';
import { clipboardRequests } from './shell/clipboardRequests.ts';
import { closeEverything } from './shell/closeEverything.ts';
import { deliverNotice } from './shell/deliverNotice.ts';
import { chooseRendering } from './shell/graphics.ts';
import { takeInstanceLock } from './shell/instanceLock.ts';
import { laterRequests, laterSends, laterSyncs } from './shell/laterAnswers.ts';
import { mainWindowWith } from './shell/mainWindow.ts';
import { moveToApplications } from './shell/moveToApplications.ts';
import { noteFirstFrame } from './shell/noFrameWatchdog.ts';
import { openLogs } from './shell/openLogs.ts';
import { preloadSyncs } from './shell/preloadSyncs.ts';
import { handleProcessEvents } from './shell/processHandlers.ts';
import { quitState } from './shell/quitting.ts';
import { registerHandlers } from './shell/registerHandlers.ts';
import { registerProtocolClient } from './shell/registerProtocolClient.ts';
import { relaunchUnderX11 } from './shell/relaunchUnderX11.ts';
import { relaySends } from './shell/relaySends.ts';
import { answerSecondStarts } from './shell/secondStarts.ts';
import { senderOf } from './shell/senderOf.ts';
import { sessionRequests, sessionSends } from './shell/sessionRequests.ts';
import { setShellSwitches } from './shell/setShellSwitches.ts';
import { openSettingsStore } from './shell/settingsStore.ts';
import { watchSystemTheme } from './shell/systemTheme.ts';
import { markTelemetryReady } from './shell/telemetryReadiness.ts';
import { isTestMode } from './shell/testMode.ts';
import { disableTouchBarGlobally, initTouchBarGuards } from './shell/touchBars.ts';
import { createTray } from './shell/tray.ts';
import { windowRequests } from './shell/windowRequests.ts';

const userData = app.getPath('userData');

openLogs(join(userData, 'logs'));
ensureLinuxX11Libs();
setShellSwitches();
chooseRendering();
await relaunchUnderX11();

const settings = openSettingsStore(userData);
const apiServer = chooseApiServer(settings, userData);
// The server and the first window come up side by side. A second start must leave the first one's alone.
if (app.requestSingleInstanceLock()) void apiServer.start();

const { createMainWindowSafely, openAppWindow } = mainWindowWith({ settings, pageReady: apiServer.start });

/** Complete by its type: a message that nobody answers does not compile. */
const handlers: AllHandlers = {
  requests: {
    ...laterRequests,
    ...windowRequests(settings),
    ...sessionRequests,
    ...clipboardRequests(systemClipboard, captureRecords(systemClipboard)),
  },
  sends: {
    ...laterSends,
    ...sessionSends,
    ...relaySends,
    markTelemetryReady,
    noteFirstFrame,
  },
  syncs: { ...laterSyncs, ...preloadSyncs(apiServer.address) },
};

// Every page blocks on its first questions, so the answers stand before the first window.
connectPages(deliverNotice);
registerHandlers(ipcMain, handlers, { senderOf, testMode: isTestMode() });

const onAppReady = () => {
  setTandrivelDateLocale(app.getLocale());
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
  answerSecondStarts();
  createMainWindowSafely('app-ready');
  watchSystemTheme();
  registerProtocolClient();
};

// The program lives on in the tray, also when its window was lost.
app.on('window-all-closed', () => {});

app.on('before-quit', () => {
  quitState.isQuitting = true;
  closeEverything();
});
process.once('exit', apiServer.stop);

// Not awaited: the shell gets ready only once this module has run to its end.
void app.whenReady().then(onAppReady);
