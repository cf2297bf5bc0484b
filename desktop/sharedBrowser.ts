/** One browser process draws all windows of the program; it starts once and early. */
import { join } from 'node:path';
import { type Browser, startBrowser } from './chromium/browser.ts';
import { getPath } from './folders.ts';
import { browserSwitches } from './programSwitches.ts';

/** When the whole screen is gone, the program ends within this time. */
const LOSS_PAUSE_MS = 300;

let started: Promise<Browser> | undefined;
let closing = false;
let onLoss = () => {};

/** What happens when the browser ends by itself. */
export const whenBrowserIsLost = (react: () => void): void => {
  onLoss = react;
};

export const sharedBrowser = (): Promise<Browser> => {
  if (!started) {
    started = startBrowser(join(getPath('userData'), 'browser'), browserSwitches());
    started
      .then(({ ended }) => ended)
      .then(() => {
        if (closing) return;
        console.error('[desktop] the browser has ended unexpectedly');
        started = undefined;
        setTimeout(onLoss, LOSS_PAUSE_MS);
      })
      .catch((error: unknown) => {
        console.error('[desktop] no windows:', error);
        process.exit(1);
      });
  }
  return started;
};

/** Once the program has set its switches. */
export const startBrowserSoon = (): void => {
  setImmediate(() => void sharedBrowser());
};

export const closeBrowser = async (): Promise<void> => {
  closing = true;
  await (await started)?.close();
};
