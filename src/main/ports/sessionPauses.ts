import { powerMonitor } from 'electron';

/** The computer goes to sleep or is locked: nobody holds a key any more. */
export const onSessionPause = (listener: () => void): void => {
  powerMonitor.on('suspend', listener);
  powerMonitor.on('lock-screen', listener);
};
