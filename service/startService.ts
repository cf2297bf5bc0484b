import { createHmac, randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import type { FastifyInstance } from 'fastify';
import { type AccountRow, rolesOf } from './accounts/accountRecord.ts';
import { createAccount, type NewAccount } from './accounts/createAccount.ts';
import { offerHotkeys } from './accounts/hotkeyChoices.ts';
import { PASSWORD_COST, passwordMatches } from './accounts/passwords.ts';
import { createEventStreams } from './events/eventStreams.ts';
import { offerExamples } from './examples/offerExamples.ts';
import { buildServer, type ServerOptions } from './http/buildServer.ts';
import { pagesAddress } from './http/ownPages.ts';
import { emailAddress } from './http/readBody.ts';
import { lockFolder } from './lockFolder.ts';
import type { Database } from './openDatabase.ts';
import type { WrittenSettings } from './outside/outsideSettings.ts';
import { createOutside } from './outside/readOutside.ts';
import { routes } from './routes.ts';
import { backUpDaily } from './safety/dailyBackup.ts';
import { openDataFile, suspectDataFile } from './safety/dataFile.ts';
import { beginRun } from './safety/history.ts';
import { keepPrivate } from './safety/keepPrivate.ts';
import type { Service } from './service.ts';
import { openSpeechSocket } from './speech/speechSocket.ts';

type FirstAccount = NewAccount & { password: string };

export interface ServiceOptions extends Partial<ServerOptions> {
  /** Holds the database, the secret and, while the service runs, its address in "service.json". */
  dataDir: string;
  /** Without one the service keeps the port of its last run, if that is still free. */
  port?: number | undefined;
  /** Where other computers reach it, if there is a proxy for them. Only then the proxy's word about them counts. */
  publicUrl?: string | undefined;
  /** Accounts that exist from the start, such as the first administrator. */
  accounts?: readonly FirstAccount[];
  accessTokenSeconds?: number;
  /** Takes credits for AI runs and dictation. */
  charges?: boolean;
  /** Tests sign in all the time. */
  passwordCost?: number;
  /** In place of "outside.json" and the environment. */
  outside?: WrittenSettings | undefined;
  now?: () => number;
  log?: (line: string) => void;
  /** The database turned out to be damaged. The next start mends it; this one can only end. */
  onDamage?: () => void;
}

export interface RunningService {
  /** Such as "http://127.0.0.1:4123". */
  url: string;
  /** The same for the program, from other computers too if there is a proxy. Nobody else may call the service. */
  pagesUrl: string;
  port: number;
  service: Service;
  stop(): Promise<void>;
}

const SECRET_BYTES = 32;

/**
 * Made at the first start: there is no built-in secret that others could know. It takes its place whole,
 * since a start on a full disk would else leave an empty one that signs nothing.
 */
const readSecret = (file: string): Uint8Array => {
  if (!existsSync(file) || statSync(file).size < SECRET_BYTES) {
    const draft = `${file}.new`;
    rmSync(draft, { force: true });
    writeFileSync(draft, randomBytes(SECRET_BYTES), { mode: 0o600, flush: true });
    renameSync(draft, file);
  }
  return readFileSync(file);
};

const provideAccount = async (service: Service, account: FirstAccount) => {
  // In the spelling that signing in looks for.
  const email = emailAddress.parse(account.email);
  const row = service.db.one<AccountRow>('SELECT * FROM accounts WHERE email = ?', email);
  if (!row) {
    await createAccount(service, { ...account, email });
    return;
  }
  // The account may have others by now, such as that of a company's administrator.
  const roles = [...new Set([...rolesOf(row), ...(account.roles ?? [])])];
  if (roles.length === rolesOf(row).length) return;
  // Anybody may have taken the address first.
  if (await passwordMatches(account.password, row.password_hash))
    service.db.update('accounts', row.id, { roles: JSON.stringify(roles) });
  else service.log(`${email} keeps its roles: the account has another password.`);
};

const highestStamp = (db: Database): number =>
  Math.max(
    ...['snippets', 'losses', 'team_access'].map(
      (table) => db.value<number | null>(`SELECT max(stamp) FROM ${table}`) ?? 0,
    ),
  );

const lastPort = (db: Database): number =>
  Number(db.value<string | undefined>("SELECT value FROM server_settings WHERE name = 'port'") ?? 0);

/** Takes the first of the ports that the system grants; 0 is any. Windows keeps some for itself after a restart. */
const listen = async (server: FastifyInstance, [port = 0, ...others]: number[]): Promise<number> => {
  try {
    await server.listen({ port, host: '127.0.0.1' });
  } catch (error) {
    if (!others.length) throw error;
    return listen(server, others);
  }
  return (server.server.address() as AddressInfo).port;
};

export const startService = async ({
  dataDir,
  port,
  accounts = [],
  accessTokenSeconds = 3600,
  charges = false,
  passwordCost = PASSWORD_COST,
  outside,
  now = Date.now,
  log = console.error,
  origins = [],
  publicUrl,
  pageSecret,
  disturb,
  onDamage,
}: ServiceOptions): Promise<RunningService> => {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 });
  const unlock = lockFolder(dataDir);
  keepPrivate(dataDir, log);
  const db = openDataFile(dataDir, log);
  const damaged = () => {
    log('The database is damaged.');
    suspectDataFile(dataDir);
    onDamage?.();
  };
  let lastStamp = highestStamp(db);
  const secret = readSecret(join(dataDir, 'secret.key'));
  const service: Service = {
    db,
    events: createEventStreams(),
    outside: createOutside({ dataDir, given: outside }),
    publicUrl: publicUrl && new URL(publicUrl).origin,
    secret,
    accessTokenSeconds,
    charges,
    passwordCost,
    now,
    stamp: () => {
      const time = now();
      // Also while the clock is behind, what a backup lacks must be newer than what it holds.
      lastStamp = time < lastStamp ? lastStamp + 1 : time;
      return lastStamp;
    },
    log,
  };
  beginRun(service);
  offerHotkeys(service);
  await offerExamples(service);
  for (const account of accounts) await provideAccount(service, account);

  // The same after each start: programs keep the address.
  const pagesKey = pageSecret ?? createHmac('sha256', secret).update('pages').digest('hex').slice(0, 32);
  const server = buildServer(service, routes, { origins, pageSecret: pagesKey, disturb, damaged });
  openSpeechSocket(server, service);
  const addressFile = join(dataDir, 'service.json');
  const usedPort = await listen(server, port === undefined ? [lastPort(db), 0] : [port]);
  db.change("INSERT OR REPLACE INTO server_settings (name, value) VALUES ('port', ?)", usedPort);
  const endBackups = backUpDaily(service, dataDir, damaged);
  const url = `http://127.0.0.1:${usedPort}`;
  const pagesUrl = pagesAddress(service.publicUrl ?? url, pagesKey);
  const note = { url, pagesUrl, port: usedPort, pid: process.pid };
  writeFileSync(addressFile, `${JSON.stringify(note)}\n`, { mode: 0o600 });

  return {
    url,
    pagesUrl,
    port: usedPort,
    service,
    stop: async () => {
      rmSync(addressFile, { force: true });
      service.events.stop();
      await server.close();
      await endBackups();
      db.close();
      unlock();
    },
  };
};
