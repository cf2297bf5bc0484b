import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type RunningService, type ServiceOptions, startService } from '../startService.ts';
import { Client } from './client.ts';

export interface TestService extends RunningService {
  /** Creates an account and signs it in; the name is all that tells accounts apart. */
  signUp(name: string): Promise<Client>;
  signIn(email: string): Promise<Client>;
}

export const PASSWORD = 'Correct-horse-7';

/** A service with a data folder of its own, gone with it. */
export const startTestService = async (options: Partial<ServiceOptions> = {}): Promise<TestService> => {
  const dataDir = mkdtempSync(join(tmpdir(), 'service-'));
  // Tests of windows run in a page of their own.
  const origins = 'location' in globalThis ? [globalThis.location.origin] : [];
  const running = await startService({ dataDir, origins, outside: {}, passwordCost: 2 ** 8, ...options });
  return {
    ...running,
    // As the program calls it.
    url: running.pagesUrl,
    signIn: (email) => new Client(running.pagesUrl).signIn(email, PASSWORD),
    signUp: async (name) => {
      const client = new Client(running.pagesUrl);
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
    stop: async () => {
      await running.stop();
      rmSync(dataDir, { recursive: true });
    },
  };
};
