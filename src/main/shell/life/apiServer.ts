import { join } from 'node:path';
import { resourceCache } from '#main/cache/resourceCache.ts';
import { logger } from '#main/log.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import { builtFile } from '#main/shell/programFolder.ts';
import { developmentServer } from '#main/shell/windows/ownPages.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { knowsServerOfData, noteServerOfData } from './dataOfServer.ts';
import { type LocalService, startLocalService } from './localService.ts';

const log = logger('service');

const PAGES_WAIT_MS = 10_000;

export interface ApiServer {
  /** The one that was named; empty for the program's own. */
  named: string;
  /** Empty until it is known. */
  address(): string;
  /** Settles when pages may call it, or when it has taken too long. Later calls share the first one's start. */
  start(): Promise<void>;
  stop(): void;
}

/** In place of an address: from now on the program's own server again. */
const OWN = 'own';

const namesServer = (value: unknown): value is string =>
  typeof value === 'string' && /^https?:$/.test(URL.parse(value)?.protocol ?? '');

/** A computer whose settings are gone must not leave its company: the library knows where it comes from. */
const serverOfLibrary = (userData: string): string | null => {
  try {
    return resourceCache.look(userData, null, (library) => library.readMeta('server'));
  } catch {
    return null;
  }
};

/**
 * What the variable says is remembered: a start without it, such as the one after the login, would else find
 * another server, where nobody is signed in. The file may have been written by hand: what names no server counts
 * as none.
 */
const serverIn = (settings: SettingsStore, userData: string): string => {
  const wish = process.env.ZQ_API_SERVER;
  if (!settings.get('apiServer') && !knowsServerOfData(settings)) {
    const found = serverOfLibrary(userData);
    if (namesServer(found)) settings.set('apiServer', found);
  }
  const known = settings.get<unknown>('apiServer');
  noteServerOfData(settings, namesServer(known) ? known : '');
  if (wish === OWN && known) settings.set('apiServer', null);
  else if (namesServer(wish) && wish !== known) settings.set('apiServer', wish);
  const named = settings.get<unknown>('apiServer');
  if (namesServer(named)) return named;
  if (named) log.warn('the setting "apiServer" names no server; the one on this computer serves');
  return '';
};

/** The server that pages talk to: the one that was named, or else the program's own on this computer. */
export const chooseApiServer = (settings: SettingsStore, userData: string): ApiServer => {
  const named = serverIn(settings, userData);
  let address = named;
  let service: LocalService | undefined;
  let started: Promise<void> | undefined;

  const start = async () => {
    if (address) return;
    service = startLocalService({
      script: builtFile('service', 'main.js'),
      dataFolder: join(userData, 'service'),
      args: developmentServer ? ['--origin', new URL(developmentServer).origin] : [],
    });
    const listening = service.address.then((found) => {
      address = found;
    });
    if (await waitUntil(() => address !== '', 10, PAGES_WAIT_MS)) return;
    // A computer that has just started can be this slow. A page keeps the address that it was loaded with.
    log.error('the service does not listen yet; the dashboard opens without it');
    void listening.then(() => liveWindow('MainWindow')?.webContents.reload());
  };

  return {
    named,
    address: () => address,
    start() {
      started ??= start();
      return started;
    },
    stop: () => service?.stop(),
  };
};
