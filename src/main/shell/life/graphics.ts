import { existsSync, readFileSync } from 'node:fs';
import { app } from 'electron';
import { logger } from '#main/log.ts';
import { readGpuFallbackMark } from './gpuFallbackMark.ts';
import { graphicsFingerprint, shouldStartWithSoftwareRendering } from './graphicsFallback.ts';

const log = logger('startup');

const OS_RELEASE = '/etc/os-release';

const readFingerprint = () => {
  try {
    const text =
      process.platform === 'linux' && existsSync(OS_RELEASE) ? readFileSync(OS_RELEASE, 'utf8') : '';
    return graphicsFingerprint(app.getVersion(), text);
  } catch {
    return '';
  }
};

let fingerprint: string | undefined;

/** What the decisions about the GPU look at. */
export const thisLaunch = () => {
  fingerprint ??= readFingerprint();
  const { platform, argv } = process;
  return { platform, argv, fingerprint, stored: readGpuFallbackMark() };
};

/** Before the shell is ready: switches do nothing afterwards. */
export const chooseRendering = (): void => {
  const launch = thisLaunch();
  const asked = process.env.ZQ_DISABLE_GPU === '1';
  if (!asked && !shouldStartWithSoftwareRendering(launch)) return;
  app.commandLine.appendSwitch('disable-gpu');
  app.commandLine.appendSwitch('disable-gpu-sandbox');
  log.info(
    'software rendering:',
    asked ? 'ZQ_DISABLE_GPU=1' : `window did not paint on a previous launch on ${launch.fingerprint}`,
  );
};
