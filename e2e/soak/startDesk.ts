import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '#service/testing/client.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { WindowBridge } from '#shared/windowBridge.ts';
import { startDisplay } from '../harness/display.ts';
import { startExpander } from '../harness/expander.ts';
import { closeDashboard, createAccount, PASSWORD, switchExpansionOn } from '../harness/newcomer.ts';
import { startProgram } from '../harness/program.ts';
import { openBrowserPage, openEditor, openTerminal } from '../harness/targets.ts';
import type { Dice } from './dice.ts';
import { openLibrary } from './library.ts';

declare const tandrivel: WindowBridge;

const EMAIL = 'ada@example.org';

/** A user's computer: the program in the background, three applications to type into, and one that copies. */
export const startDesk = async (dice: Dice) => {
  const folder = mkdtempSync(join(tmpdir(), 'soak-'));
  const display = await startDisplay();
  const [editor, terminal, browser, other] = await Promise.all([
    openEditor(display),
    openTerminal(display),
    openBrowserPage(display),
    startExpander(display),
  ]);

  const userDataDir = join(folder, 'program');
  const program = await startProgram({ display, userDataDir, env: { ZQ_TEST_MODE: '' } });
  const page = await program.page('dashboard');
  await createAccount(page, EMAIL, 'Ada Lovelace');
  await switchExpansionOn(page);

  const service = (): { url: string; pid: number } =>
    JSON.parse(readFileSync(join(userDataDir, 'service', 'service.json'), 'utf8'));
  const library = await openLibrary(await new Client(service().url).signIn(EMAIL, PASSWORD), dice);
  const knowsLibrary = () =>
    page.evaluate(
      async (size) => Number((await tandrivel.api.invoke('readMatcherDiagnostics')).indexSize) >= size,
      library.size(),
    );
  if (!(await waitUntil(knowsLibrary, 100, 20_000)))
    throw new Error('The program does not learn the snippets');
  await closeDashboard(display, page);

  return {
    display,
    program,
    applications: { editor, terminal, browser: browser.textarea },
    other,
    library,
    endService(signal: NodeJS.Signals) {
      process.kill(service().pid, signal);
      library.noteRestart();
    },
    async stop() {
      await program.stop();
      await Promise.all([editor, terminal, browser, other].map((it) => it.stop()));
      await display.stop();
      rmSync(folder, { recursive: true, force: true });
    },
  };
};
