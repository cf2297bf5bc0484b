import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { startService } from './startService.ts';
import { Client, snippet } from './testing/client.ts';
import { PASSWORD } from './testing/startTestService.ts';

const dataDir = mkdtempSync(join(tmpdir(), 'service-'));
afterAll(() => rmSync(dataDir, { recursive: true }));

const node = join(import.meta.dirname, '../node_modules/.bin/node');

const startProcess = async (...by: string[]) => {
  const child = spawn(node, [...by, join(import.meta.dirname, 'main.ts'), '--data', dataDir], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await once(child.stdout, 'data');
  const { pagesUrl: url, pid } = JSON.parse(readFileSync(join(dataDir, 'service.json'), 'utf8'));
  return { child, url, pid };
};

test('killed in the middle of writes, it comes back at the same address with every answered change', async () => {
  const { child, url, pid } = await startProcess();
  const ann = new Client(url);
  const email = 'ann@example.org';
  await ann.post('/users', {
    email,
    password: PASSWORD,
    confirmPassword: PASSWORD,
    fullName: 'Ann',
    acceptedPrivacyPolicy: true,
  });
  await ann.signIn(email, PASSWORD);

  const answered: object[] = [];
  const write = async (writer: number) => {
    for (let count = 0; ; count += 1) {
      const { status, data } = await ann.post('/secured/resources', snippet(`w${writer}_${count}`));
      if (status === 201) answered.push(data);
      if (answered.length === 150) process.kill(pid, 'SIGKILL');
    }
  };
  await Promise.allSettled([1, 2, 3, 4].map(write));
  expect(answered.length).toBeGreaterThanOrEqual(150);
  if (child.exitCode === null && child.signalCode === null) await once(child, 'exit');

  const again = await startService({ dataDir });
  expect(again.pagesUrl).toBe(url);
  const { data } = await ann.get('/secured/resources?pageSize=-1');
  expect(data).toEqual(expect.arrayContaining(answered));
  await again.stop();
});

test('ends with the program that has started it, though that was gone before it ran', async () => {
  // As on a busy computer.
  const slowly = 'data:text/javascript,await new Promise((done) => setTimeout(done, 500))';
  const child = spawn(node, ['--import', slowly, join(import.meta.dirname, 'main.ts'), '--data', dataDir], {
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  child.disconnect();
  expect(await once(child, 'exit')).toEqual([0, null]);
});

test('ends with the script that has started it, and leaves the folder to the next one', async () => {
  for (const signal of ['SIGTERM', 'SIGINT'] as const) {
    const { child } = await startProcess(join(import.meta.dirname, '../scripts/run.mjs'));
    child.kill(signal);
    expect(await once(child, 'exit')).toEqual([0, null]);
  }
  await (await startService({ dataDir })).stop();
});

test('runs no compiled code from the folder that all users of a computer share', async () => {
  const shared = mkdtempSync(join(tmpdir(), 'shared-'));
  const child = spawn(node, [join(import.meta.dirname, 'main.ts'), '--data', dataDir], {
    env: { ...process.env, TMPDIR: shared },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  await once(child.stdout, 'data');
  child.kill();
  await once(child, 'exit');
  expect(readdirSync(shared)).toEqual([]);
  rmSync(shared, { recursive: true });
});

test('a secret that a full disk left empty is made anew', async () => {
  writeFileSync(join(dataDir, 'secret.key'), '');
  const again = await startService({ dataDir });
  await new Client(again.pagesUrl).signIn('ann@example.org', PASSWORD);
  await again.stop();
});

test('an administrator’s rights go to whoever has the password, in any spelling of the address', async () => {
  const start = async (password: string) => {
    const roles = ['ROLE_USER', 'ROLE_ADMIN'] as const;
    const account = { email: 'Ann@Example.org', password, fullName: 'Ann', roles };
    const running = await startService({ dataDir, accounts: [account], log: () => {} });
    const ann = await new Client(running.pagesUrl).signIn('ann@example.org', PASSWORD);
    const { status } = await ann.get('/secured/admin/users');
    const { data } = await ann.get(`/secured/users/${ann.id}`);
    // Next time they run a company, too.
    running.service.db.change("UPDATE accounts SET roles = json_insert(roles, '$[#]', 'ROLE_COMPANY_ADMIN')");
    await running.stop();
    return [status, data.roles];
  };
  expect(await start('Another-horse-8')).toEqual([403, ['ROLE_USER']]);
  expect(await start(PASSWORD)).toEqual([200, ['ROLE_USER', 'ROLE_COMPANY_ADMIN', 'ROLE_ADMIN']]);
});

test.skipIf(process.platform === 'win32')(
  'its data are for the user alone, also after a restore',
  async () => {
    mkdirSync(join(dataDir, 'backups'), { recursive: true });
    const names = ['secret.key', 'service.db', 'backups', '.'];
    for (const name of names) chmodSync(join(dataDir, name), 0o755);
    const again = await startService({ dataDir });
    for (const name of [...names, 'service.db-wal', 'service.lock'])
      expect(statSync(join(dataDir, name)).mode & 0o077, name).toBe(0);
    await again.stop();
  },
);
