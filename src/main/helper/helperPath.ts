import { join } from 'node:path';
import { nativeFolder } from '#main/packagedFile.ts';

const NAMES: Partial<Record<NodeJS.Platform, string>> = {
  win32: 'tandrivel-helper.exe',
  darwin: 'tandrivel-helper-macos',
  linux: 'tandrivel-helper-linux',
};
/** Reads the keyboards itself and types on one of its own: what a Wayland session takes. */
const INPUT_HELPER = 'tandrivel-input-linux';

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
