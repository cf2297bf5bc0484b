import { join } from 'node:path';

const NAMES: Partial<Record<NodeJS.Platform, string>> = {
  win32: 'tandrivel-helper.exe',
  darwin: 'tandrivel-helper-macos',
  linux: 'tandrivel-helper-linux',
};
/** Reads the keyboards itself and types on one of its own: what a Wayland session takes. */
const INPUT_HELPER = 'tandrivel-input-linux';

const fromSources = join(import.meta.dirname, '..', '..', 'src');
const { resourcesPath, defaultApp } = process as { resourcesPath?: string; defaultApp?: boolean };

/** Where an installed program keeps what is started by itself; while it is developed, the build puts it there. */
const nativeFolder = join(resourcesPath && !defaultApp ? resourcesPath : fromSources, 'native');

export const nativeHelperPath = ({
  platform,
  usesEvdevHelper,
  folder = nativeFolder,
}: {
  platform: NodeJS.Platform;
  usesEvdevHelper: boolean;
  folder?: string;
}): string =>
  join(folder, (platform === 'linux' && usesEvdevHelper && INPUT_HELPER) || (NAMES[platform] ?? ''));
