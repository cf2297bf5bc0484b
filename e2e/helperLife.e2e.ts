/** The program and its native helper: either goes on, or ends, as it should when the other one fails. */
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { type Display, startDisplay } from './harness/display.ts';
import { createAccount, switchExpansionOn, writeSnippet } from './harness/newcomer.ts';
import { type Program, startProgram } from './harness/program.ts';
import { removeFolder } from './harness/removeFolder.ts';
import { openTerminal, type Target } from './harness/targets.ts';

const HELPER = join(import.meta.dirname, '..', 'src', 'native', 'tandrivel-helper-linux');

let display: Display;
let folder: string;
let program: Program;
let terminal: Target;

const read = (pid: string, file: string) => readFileSync(`/proc/${pid}/${file}`, 'utf8');
/** Other tests run helpers too: only those on this display count. */
const helpers = () =>
  readdirSync('/proc')
    .filter((name) => {
      try {
        return (
          read(name, 'cmdline').endsWith(`${HELPER}\0`) &&
          read(name, 'environ').split('\0').includes(`DISPLAY=${display.name}`)
        );
      } catch {
        return false;
      }
    })
    .map(Number);
const programOf = (helper: number) =>
  Number(/TANDRIVEL_PROGRAM=(\d+)/.exec(read(String(helper), 'environ'))![1]);

const expands = async () => {
  await terminal.focus();
  await display.tool('xdotool', 'key', '--delay', '20', 'semicolon', 's', 'i', 'g');
  await expect.poll(terminal.text).toBe('Kind regards');
};

beforeAll(async () => {
  display = await startDisplay();
  folder = mkdtempSync(join(tmpdir(), 'helper-life-'));
  program = await startProgram({ display, userDataDir: folder });
  const page = await program.page('dashboard');
  await createAccount(page, 'ada@example.com', 'Ada');
  await switchExpansionOn(page);
  await writeSnippet(page, ';sig', 'Signature', 'Kind regards');
  terminal = await openTerminal(display);
});
afterAll(async () => {
  await terminal?.stop();
  await program.stop();
  await display.stop();
  removeFolder(folder);
});

test('typed triggers work while the helper is dead, and it comes back', async () => {
  const [first] = helpers() as [number];
  process.kill(first, 'SIGKILL');
  await expands();
  await expect.poll(helpers).toEqual([expect.any(Number)]);
  expect(helpers()).not.toContain(first);
});

test('a helper that hangs disturbs nobody, and ends with the next start of a program that was killed', async () => {
  const [hanging] = helpers() as [number];
  process.kill(hanging, 'SIGSTOP');
  await expands();
  process.kill(programOf(hanging), 'SIGKILL');
  await program.ended;
  expect(helpers()).toEqual([hanging]);
  program = await startProgram({ display, userDataDir: folder });
  await expect.poll(helpers).not.toContain(hanging);
  await expect.poll(helpers).toHaveLength(1);
});

test('no helper outlives a program that quits or is killed', async () => {
  // While it starts, the system shows none for a moment.
  const owner = await vi.waitFor(() => programOf(helpers()[0]!), 10_000);
  process.kill(owner, 'SIGKILL');
  await expect.poll(helpers).toEqual([]);
  program = await startProgram({ display, userDataDir: folder });
  await expect.poll(helpers).toHaveLength(1);
  await program.stop();
  expect(helpers()).toEqual([]);
});
