/** Each file of the program is deleted or damaged, one at a time: the library is whole after the next start, or offered. */
import {
  closeSync,
  cpSync,
  existsSync,
  mkdtempSync,
  openSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { openDatabase } from '#service/openDatabase.ts';
import { backUp } from '#service/safety/dailyBackup.ts';
import { snippet } from '#service/testing/client.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { type Display, startDisplay } from './display.ts';
import { createAccount, PASSWORD, signInElsewhere } from './newcomer.ts';
import { type Program, startProgram } from './program.ts';
import { removeFolder } from './removeFolder.ts';

declare const tandrivel: WindowBridge;

const EMAIL = 'vera@example.org';
const KEYS = ['after', 'before', 'email', 'hello'];
const folder = mkdtempSync(join(tmpdir(), 'survival-'));
const whole = join(folder, 'whole');
let display: Display;
let program: Program | undefined;

const keysHere = (page: Page) =>
  page.evaluate(async () =>
    (await tandrivel.api.invoke('getAllCachedResources'))
      .filter(({ id }) => id > 0)
      .map(({ key }) => key)
      .sort(),
  );

const end = async () => {
  await program?.stop();
  program = undefined;
};
/** What the run has left can be copied then: the browser's last process may still be writing. */
const endWhole = async () => {
  await end();
  await pause(1000);
};
const start = async (userDataDir: string) => {
  program = await startProgram({ display, userDataDir });
  return program.page('dashboard');
};

const save = async (key: string) =>
  (await signInElsewhere(program!, EMAIL)).post('/secured/resources', snippet(key));

beforeAll(async () => {
  display = await startDisplay();
  let page = await start(whole);
  await createAccount(page, EMAIL, 'Vera Example');
  await save('before');
  await endWhole();
  const db = openDatabase(join(whole, 'service', 'service.db'));
  await backUp({ db, now: Date.now }, join(whole, 'service'));
  db.close();
  page = await start(whole);
  await save('after');
  if (!(await waitUntil(async () => (await keysHere(page)).length === KEYS.length, 100, 20_000)))
    throw new Error('The library does not reach this computer');
  await endWhole();
}, 240_000);
afterEach(end);
afterAll(async () => {
  await display?.stop();
  removeFolder(folder);
});

export const gone = (file: string) => rmSync(file, { recursive: true });
export const empty = (file: string) => truncateSync(file, 0);
export const nonsense = (file: string) => writeFileSync(file, 'no such thing '.repeat(2000));
export const cutOff = (file: string) => truncateSync(file, Math.floor(statSync(file).size / 8192) * 4096);
/** All but the first page, which says that all is well. */
export const damagedInside = (file: string) => {
  const handle = openSync(file, 'r+');
  for (let at = 4096; at < statSync(file).size; at += 4096)
    writeSync(handle, Buffer.alloc(4096, 0xa5), 0, 4096, at);
  closeSync(handle);
};
export const noBackup = (spoil: (file: string) => void) => (file: string) => {
  rmSync(join(file, '..', 'backups'), { recursive: true });
  spoil(file);
};

const look = (page: Page, name: string) =>
  process.env.SCREENSHOTS
    ? page.screenshot({ path: join(process.env.SCREENSHOTS, `${name}.png`) })
    : undefined;

/** The account is gone, or only this computer has forgotten who was signed in. */
const comeBack = async (page: Page) => {
  const create = page.getByText('The server has lost snippets of');
  const form = page.getByLabel('Email');
  await form
    .or(page.getByRole('button', { name: 'I already have an account' }))
    .first()
    .waitFor();
  if (await create.isVisible().catch(() => false)) await look(page, 'survival-sign-in');
  const other = page.getByRole('button', { name: 'I already have an account' });
  if (await other.isVisible()) await other.click();
  await form.fill(EMAIL);
  await page.getByLabel('Password', { exact: true }).fill(PASSWORD);
  await page.keyboard.press('Enter');
  const isIn = page.getByText('My Snippets').first();
  await isIn.or(page.getByText('The e-mail address or the password is wrong')).first().waitFor();
  if (await isIn.isVisible()) return;
  // Only a new account with the same address is left.
  await create.waitFor();
  await page.getByText('Create Account').click();
  await createAccount(page, EMAIL, 'Vera Example');
};

export type Damage = [what: string, file: string, spoil: (file: string) => void];

/** Each on a copy of one whole folder. */
export const checkSurvival = (damages: Damage[]): void =>
  test.each(damages)('%s', { timeout: 240_000 }, async (_, name, spoil) => {
    const trial = mkdtempSync(join(folder, 'trial-'));
    cpSync(whole, trial, { recursive: true });
    const file = join(trial, name);
    if (spoil !== nonsense) expect(existsSync(file)).toBe(true);
    spoil(file);

    const page = await start(trial);
    const library = page.getByText('My Snippets').first();
    const signIn = page
      .getByLabel('Email')
      .or(page.getByRole('button', { name: 'I already have an account' }));
    await library.or(signIn).first().waitFor({ timeout: 80_000 });
    // A session that is about to end shows its screens for a moment.
    await pause(3000);
    if (!(await library.isVisible())) await comeBack(page);
    await expect.poll(() => keysHere(page), { timeout: 20_000 }).toEqual(KEYS);
    await look(page, `survival-${name.replaceAll('/', '-')}-${spoil.name}`);
  });
