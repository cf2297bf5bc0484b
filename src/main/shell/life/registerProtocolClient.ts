import { app } from 'electron';
import { reportMainError } from '#main/shell/telemetry/reportMainError.ts';
import { APP_ID } from '#shared/appId.ts';

const SCHEME = 'tandrivel';

const isRegistered = () => {
  try {
    return app.isDefaultProtocolClient(SCHEME);
  } catch (error) {
    reportMainError({ from: 'isProtocolAlreadyRegistered', error });
    return false;
  }
};

/** Addresses that begin with "tandrivel:" open the program. */
export const registerProtocolClient = (): void => {
  // Earlier versions used their id as the scheme.
  app.removeAsDefaultProtocolClient(APP_ID);
  if (isRegistered()) return;
  try {
    app.setAsDefaultProtocolClient(SCHEME);
  } catch (error) {
    reportMainError({ from: 'registerProtocol', error });
  }
};
