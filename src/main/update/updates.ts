/** Looks for a newer version now and then; it is installed only when the user asks for it. */
import { logger } from '#main/log.ts';
import type { notify } from '#main/pages.ts';
import type { DownloadedUpdate, OpenUpdater, Updater } from '#main/ports/updater.ts';
import type { Program } from '#main/program.ts';
import { pause } from '#shared/pause.ts';
import { errorText, isTransientNetworkError } from './networkTrouble.ts';
import type { UpdateMarker } from './updateMarker.ts';

const log = logger('UPDATER');

const CHECK_EVERY_MS = 300_000;
/** macOS needs a moment to let go of the windows. */
const MAC_PAUSE_MS = 100;

interface Needs extends Pick<Program, 'isQuitting' | 'markQuittingForUpdate' | 'reportError'> {
  openUpdater: OpenUpdater;
  notify: typeof notify;
  isSignedIn(): boolean;
  marker: UpdateMarker;
  platform: NodeJS.Platform;
  /** The version that a development launcher names. */
  packageVersion?: string | undefined;
}

export const createUpdates = ({
  openUpdater,
  notify,
  isSignedIn,
  isQuitting,
  markQuittingForUpdate,
  reportError,
  marker,
  platform,
  packageVersion,
}: Needs) => {
  let updater: Updater | undefined;
  let timer: NodeJS.Timeout | undefined;
  let state: { version?: string; status?: 'downloaded' } = {};
  let checking = false;
  let installing = false;

  const offer = () => {
    const { version } = state;
    if (version && !installing)
      notify('MainWindow', 'UpdateAvailableNotice', { version, ...(packageVersion && { packageVersion }) });
  };

  const downloaded = ({ version = '', files = [] }: DownloadedUpdate) => {
    log.info(
      'update-downloaded',
      version,
      files.map(({ url }) => url),
    );
    state = { version, status: 'downloaded' };
    offer();
  };

  /** The installation failed: the program goes on as if nobody had asked. */
  const giveUp = () => {
    installing = false;
    markQuittingForUpdate(false);
    marker.remove();
  };

  const failed = (error: unknown) => {
    if (installing) {
      giveUp();
      offer();
    }
    const text = errorText(error);
    log.error('error', text);
    if (isTransientNetworkError(error))
      log.info('Transient network error (not surfacing to user)', text.slice(0, 120));
    else reportError({ from: 'updater', error: text });
  };

  const check = async () => {
    if (checking || isQuitting() || !updater) return;
    checking = true;
    try {
      await updater.check();
      if (isSignedIn()) offer();
    } catch (error) {
      log.error('autoUpdater periodic check error', error);
    } finally {
      checking = false;
    }
  };

  return {
    state: () => state,
    offer,
    async start() {
      marker.remove();
      try {
        updater = await openUpdater({ downloaded, failed });
      } catch (error) {
        log.error('no updates in this run:', error);
      }
      if (!updater) return;
      timer = setTimeout(() => {
        timer = setInterval(check, CHECK_EVERY_MS);
      }, CHECK_EVERY_MS);
    },
    stop: () => clearTimeout(timer),

    /** Answers whether the installation is under way. Only the quit itself lets go of keys and helpers. */
    async install(): Promise<boolean> {
      if (installing) return true;
      if (!updater || state.status !== 'downloaded') return false;
      installing = true;
      log.info('installUpdateNow invoked', platform);
      markQuittingForUpdate(true);
      try {
        if (platform === 'darwin') await pause(MAC_PAUSE_MS);
        marker.write();
        updater.install();
        return true;
      } catch (error) {
        log.error('installUpdateNow failed', error);
        giveUp();
        return false;
      }
    },
  };
};
