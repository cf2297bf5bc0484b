import { app } from 'electron';
import { quitProgram } from '#main/shell/quitting.ts';
import { reportMainError } from '#main/shell/telemetry/reportMainError.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';

const EXIT_AFTER_MS = 1500;

/** A signal ends the program in time, whatever a window or a server still wants to do. */
const endOnSignals = () => {
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.on(signal, () => {
      quitProgram();
      setTimeout(() => app.exit(0), EXIT_AFTER_MS);
    });
  }
};

const NO_RELEASE_YET = 'No published versions on GitHub';

const reportFaults = () => {
  process.on('uncaughtException', (error) => reportMainError({ from: 'uncaughtException', error }));
  process.on('unhandledRejection', (error) => {
    const isNews = !(error instanceof Error) || error.message !== NO_RELEASE_YET;
    if (isNews && liveWindow('MainWindow')) reportMainError({ from: 'unhandledRejection', error });
  });
};

export const handleProcessEvents = (): void => {
  endOnSignals();
  reportFaults();
};
