import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type RunningService, type ServiceOptions, startService } from '../startService.ts';
import { Client } from './client.ts';

export interface TestService extends RunningService {
  /** Creates an account and signs it in; the name is all that tells accounts apart. */
  signUp(name: string): Promise<Client>;
  signIn(email: string): Promise<Client>;
  /** Copies the database as it is now. Answers how to put the copy in its place, as whoever runs a service does. */
  backUp(): Promise<() => Promise<void>>;
}

export const PASSWORD = 'Correct-horse-7';

/** A service with a data folder of its own, gone with it. */
export const startTestService = async (options: Partial<ServiceOptions> = {}): Promise<TestService> => {
  const dataDir = mkdtempSync(join(tmpdir(), 'service-'));
  // Tests of windows run in a page of their own.
  const origins = 'location' in globalThis ? [globalThis.location.origin] : [];
  const start = (port?: number) =>
    startService({ dataDir, port, origins, outside: {}, passwordCost: 2 ** 8, ...options });
  let running = await start();
  const { port, pagesUrl } = running;
  let backups = 0;
  return {
    port,
    pagesUrl,
    get service() {
      return running.service;
    },
    // As the program calls it.
    url: pagesUrl,
    signIn: (email) => new Client(pagesUrl).signIn(email, PASSWORD),
    signUp: async (name) => {
      const client = new Client(pagesUrl);
      const email = `${name}@example.org`;
      await client.post('/users', {
        email,
        password: PASSWORD,
        confirmPassword: PASSWORD,
        fullName: `${name} Example`,
        acceptedPrivacyPolicy: true,
      });
      return client.signIn(email, PASSWORD);
    },
    backUp: async () => {
      backups += 1;
      const copy = join(dataDir, `copy-${backups}.db`);
      await running.service.db.backup(copy);
      return async () => {
        await running.stop();
        for (const ending of ['', '-wal', '-shm'])
          rmSync(join(dataDir, `service.db${ending}`), { force: true });
        copyFileSync(copy, join(dataDir, 'service.db'));
        running = await start(port);
      };
    },
    stop: async () => {
      await running.stop();
      rmSync(dataDir, { recursive: true });
    },
  };
};
