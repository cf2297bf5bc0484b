import { app } from 'electron';
import { APP_ID } from '#shared/appId.ts';

/** The switches hold from the shell's own start on, so they come first. */
export const setShellSwitches = (): void => {
  if (process.platform === 'win32') {
    app.setAppUserModelId(APP_ID);
    // Windows behind others must go on painting: they are shown at once when needed.
    app.commandLine.appendSwitch('disable-features', 'CalculateNativeWinOcclusion');
  }
  // The windows that are kept ready share one process: each costs half as much then.
  app.commandLine.appendSwitch('process-per-site');
  // Code that was compiled quickly would pile up in the pages, and so would what they have just dropped. While the
  // user rests they clear up.
  app.commandLine.appendSwitch('js-flags', '--no-sparkplug --max-semi-space-size=2 --expose-gc');
  // A snippet's sound follows a key in another program, never a click in ours.
  app.commandLine.appendSwitch('autoplay-policy', 'no-user-gesture-required');
};
