import { existsSync, readFileSync } from 'node:fs';
import type { AppUpdater } from 'electron-updater';
import { logger } from '#main/log.ts';
import { packagedFile } from '#main/packagedFile.ts';

export interface DownloadedUpdate {
  version?: string;
  files?: readonly { url: string }[];
}

interface Listeners {
  downloaded(update: DownloadedUpdate): void;
  failed(error: unknown): void;
}

/** Finds and downloads newer versions from the program's feed. What is damaged or not signed is a failure. */
export interface Updater {
  /** A newer version downloads by itself and is reported. */
  check(): Promise<unknown>;
  /** Installs what was downloaded, ends the program and starts the new one; throws where that can't begin. */
  install(): void;
}

export type OpenUpdater = (listeners: Listeners) => Promise<Updater | undefined>;

const log = logger('updater');

/** Where updates come from, written when the program is packaged. */
const feedFile = () => packagedFile('app-update.yml');

/**
 * What comes over an open line could be anything, and an installer for Windows is only checked when the feed
 * names its publisher.
 */
export const isSafeFeed = (feed: string, platform: NodeJS.Platform): boolean =>
  !/^\s*url:\s*['"]?http:/m.test(feed) && (platform !== 'win32' || /^publisherName:/m.test(feed));

/** The library with our rules: nothing older, nothing loaded piece by piece, nothing installed unasked. */
export const updaterWith = (library: AppUpdater, { downloaded, failed }: Listeners): Updater => {
  library.logger = log;
  library.autoDownload = true;
  library.autoInstallOnAppQuit = false;
  library.allowDowngrade = false;
  library.disableWebInstaller = true;
  library.disableDifferentialDownload = true;
  library.on('update-downloaded', downloaded);
  library.on('error', failed);
  return {
    check: async () => {
      const found = await library.checkForUpdates();
      // A failed download is reported above; nobody else waits for it.
      await found?.downloadPromise?.catch(() => {});
    },
    install() {
      // The updater reports what went wrong, and returns as if nothing had.
      let failure: { error: unknown } | undefined;
      const note = (error: unknown) => {
        failure = { error };
      };
      library.on('error', note);
      library.quitAndInstall(true, true);
      library.off('error', note);
      if (failure) throw failure.error;
    },
  };
};

/** Nothing for a program that was not installed from a package: there is nothing to replace. */
export const openSystemUpdater: OpenUpdater = async (listeners) => {
  if (!('electron' in process.versions) || !existsSync(feedFile())) return undefined;
  if (!isSafeFeed(readFileSync(feedFile(), 'utf8'), process.platform)) {
    log.warn('no updates: the feed is not encrypted, or names no publisher');
    return undefined;
  }
  const { default: updaters } = await import('electron-updater');
  return updaterWith(updaters.autoUpdater, listeners);
};
