import { join } from 'node:path';
import { logger } from '#main/log.ts';
import { type LocalService, startLocalService } from './localService.ts';
import { developmentServer } from './ownPages.ts';
import { builtFile } from './programFolder.ts';
import type { SettingsStore } from './settingsStore.ts';

const log = logger('service');

export interface ApiServer {
  /** Empty until it is known. */
  address(): string;
  /** Settles when pages may call it, or when it has taken too long. Later calls share the first one's start. */
  start(): Promise<void>;
  stop(): void;
}

/** The server that pages talk to: the one that was named, or else the program's own on this computer. */
export const chooseApiServer = (settings: SettingsStore, userData: string): ApiServer => {
  let address = process.env.ZQ_API_SERVER || settings.get<string>('apiServer') || '';
  let service: LocalService | undefined;
  let started: Promise<void> | undefined;

  const start = async () => {
    if (address) return;
    service = startLocalService({
      script: builtFile('service', 'main.js'),
      dataFolder: join(userData, 'service'),
      args: developmentServer ? ['--origin', new URL(developmentServer).origin] : [],
    });
    try {
      address = await service.address;
    } catch (error) {
      log.error('pages open without a server:', error);
    }
  };

  return {
    address: () => address,
    start() {
      started ??= start();
      return started;
    },
    stop: () => service?.stop(),
  };
};
