import { app } from 'electron';
import type { SyncHandlers } from '#main/handlers.ts';
import { getDeviceIdentity } from '#main/shell/deviceIdentity.ts';
import { isTestMode } from '#main/shell/testMode.ts';

/** Every page stands still for these while it loads. */
export const preloadSyncs = (apiServer: () => string) =>
  ({
    getAppVersion: () => app.getVersion(),
    readDeviceIdentity: () => getDeviceIdentity(app.getPath('userData')),
    readApiServer: apiServer,
    isTestModeSync: isTestMode,
  }) satisfies Partial<SyncHandlers>;
