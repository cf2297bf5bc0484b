/** On Linux a main window that never paints brings the program back without the GPU. */
import { logger } from '#main/log.ts';
import { timerBag } from '#shared/timerBag.ts';
import { dropGpuFallbackMark, writeGpuFallbackMark } from './gpuFallbackMark.ts';
import { thisLaunch } from './graphics.ts';
import { shouldRelaunchWithoutGpu } from './graphicsFallback.ts';
import { relaunchWithArgs } from './relaunchWithArgs.ts';

const log = logger('gpu');

const NO_FRAME_MS = 20_000;

const timers = timerBag();
let firstFrameSeen = false;

const fallBack = () => {
  const launch = thisLaunch();
  const relaunch = shouldRelaunchWithoutGpu(launch);
  log.error(
    `main window presented no frame in 20s (${launch.fingerprint}) - ${
      relaunch
        ? 'relaunching on software rendering'
        : 'NOT relaunching (already without GPU or already tried)'
    }`,
  );
  if (!relaunch) return;
  try {
    writeGpuFallbackMark({ fingerprint: launch.fingerprint });
  } catch (error) {
    log.warn('could not write the fallback mark:', error);
  }
  void relaunchWithArgs(['--disable-gpu']);
};

export const mainWindowShown = (isLoading: () => boolean): void => {
  if (process.platform !== 'linux' || firstFrameSeen || timers.has('frame')) return;
  timers.after('frame', NO_FRAME_MS, () => {
    // A busy computer has not come to painting yet: another start would only cost it more.
    if (isLoading()) mainWindowShown(isLoading);
    else fallBack();
  });
};

export const mainWindowHidden = (): void => timers.stop('frame');

export const noteFirstFrame = (): void => {
  firstFrameSeen = true;
  timers.stop('frame');
  try {
    dropGpuFallbackMark();
  } catch {
    // With the mark left in place, the next start takes the slow road once more.
  }
};
