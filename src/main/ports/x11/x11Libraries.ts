import { join } from 'node:path';
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('linuxNativeLibs');

/** Client libraries that key simulation on X11 stands on; a slim desktop may lack some of them. */
export const BUNDLED_X11_LIBS = [
  'libbsd.so.0',
  'libuuid.so.1',
  'libICE.so.6',
  'libSM.so.6',
  'libXt.so.6',
  'libXtst.so.6',
  'libXinerama.so.1',
] as const;

export interface X11LibraryHost {
  platform: NodeJS.Platform;
  /** Electron's resources folder; absent when the program runs from its sources. */
  resourcesPath: string | undefined;
  /** Answers how to load a library for the whole process by its name or path; both throw on failure. */
  loader(): (path: string) => void;
}

const shortMessage = (error: unknown) =>
  (error instanceof Error ? error.message : String(error)).slice(0, 120);

/** Answers a loader that runs once: the host's own libraries first, the bundled copies for those it lacks. */
export const x11LibraryLoader = (host: X11LibraryHost): (() => void) => {
  let ran = false;
  return () => {
    if (ran || host.platform !== 'linux') return;
    ran = true;
    let load: (path: string) => void;
    try {
      load = host.loader();
    } catch (error) {
      log.warn('X11 libraries are not loaded ahead:', shortMessage(error));
      return;
    }
    for (const name of BUNDLED_X11_LIBS) {
      try {
        load(name);
        continue;
      } catch {
        // The library is not on this host: the bundled copy serves.
      }
      try {
        load(join(host.resourcesPath ?? '', 'linux-x11-libs', name));
        log.info(`host is missing ${name} — preloaded the bundled copy`);
      } catch (error) {
        log.warn(`could not preload ${name}:`, shortMessage(error));
      }
    }
  };
};

export const ensureLinuxX11Libs = x11LibraryLoader({
  platform: process.platform,
  resourcesPath: (process as { resourcesPath?: string }).resourcesPath,
  loader: () => {
    const { load } = foreignFunctions();
    return (path) => {
      load(path, { global: true });
    };
  },
});
