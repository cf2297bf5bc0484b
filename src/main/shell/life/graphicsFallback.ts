/** Some Linux graphics drivers show an empty window for ever. A launch that never painted leaves a mark. */

export interface GpuFallbackMark {
  fingerprint: string;
}

interface Launch {
  platform: string;
  argv: readonly string[];
  fingerprint: string;
  stored: GpuFallbackMark | null;
}

const osReleaseValue = (text: string, key: string): string => {
  const line = text.split(/\r?\n/).find((one) => one.startsWith(`${key}=`));
  return (
    line
      ?.slice(key.length + 1)
      .match(/^"?([^"]*)/)?.[1]
      ?.trim() ?? ''
  );
};

/** Changes with the program and with the system below it: either may bring a driver that works. */
export const graphicsFingerprint = (appVersion: string, osRelease: string): string => {
  const build = osReleaseValue(osRelease, 'BUILD_ID') || osReleaseValue(osRelease, 'VERSION_ID');
  return `${appVersion || '0'}|${build}`;
};

const mayFallBack = ({ platform, argv }: Launch) =>
  platform === 'linux' && !argv.some((one) => one === '--disable-gpu' || one.startsWith('--disable-gpu='));

export const shouldStartWithSoftwareRendering = (launch: Launch): boolean =>
  mayFallBack(launch) && launch.stored?.fingerprint === launch.fingerprint;

export const shouldRelaunchWithoutGpu = (launch: Launch): boolean =>
  mayFallBack(launch) && launch.stored?.fingerprint !== launch.fingerprint;
