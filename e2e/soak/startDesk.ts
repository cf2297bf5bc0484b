import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Client } from '#service/testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { saveCorrection } from '../harness/aiCommand.ts';
import { startDisplay } from '../harness/display.ts';
import { startExpander } from '../harness/expander.ts';
import { createMicrophone } from '../harness/microphone.ts';
import {
  closeDashboard,
  createAccount,
  PASSWORD,
  signInElsewhere,
  switchExpansionOn,
} from '../harness/newcomer.ts';
import { outsideEnv } from '../harness/outsideEnv.ts';
import { startProgram } from '../harness/program.ts';
import { openRealKeys } from '../harness/realKeys.ts';
import { removeFolder } from '../harness/removeFolder.ts';
import { startSessionBus } from '../harness/sessionBus.ts';
import { openBrowserPage, openEditor, openTerminal, type Target } from '../harness/targets.ts';
import { createActivation, type Place } from './activation.ts';
import type { Dice } from './dice.ts';
import { type Library, openLibrary } from './library.ts';
import { saveOwnSnippets } from './ownSnippets.ts';

/** After the service was away, until the program has its lines to it again. */
const SERVICE_BACK_MS = 12_000;

export type Desk = Awaited<ReturnType<typeof startDesk>>;

/** What a desk has in common with others; else the program brings a service of its own. */
interface Company {
  /** The service, as this computer reaches it. */
  url: string;
  model: ModelEndpoint;
  recogniser: SpeechEndpoint;
  join(client: Client): Promise<Library>;
}

/** A user's computer: the program in the background, four applications to type into, and one that copies. */
export const startDesk = async (dice: Dice, fullName = 'Ada Lovelace', company?: Company) => {
  const email = `${fullName.split(' ')[0]!.toLowerCase()}@example.org`;
  const folder = mkdtempSync(join(tmpdir(), 'soak-'));
  const display = await startDisplay();
  const bus = await startSessionBus(display);
  const microphone = createMicrophone();
  microphone.says('fox');
  const [model, recogniser, editor, terminal, browser, mail, other] = await Promise.all([
    company?.model ?? startModelEndpoint((text) => text),
    company?.recogniser ?? startSpeechEndpoint(() => ''),
    openEditor(display, { accessible: true }),
    openTerminal(display),
    openBrowserPage(display),
    openBrowserPage(display),
    startExpander(display),
  ]);
  const applications: Record<Place, Target> = {
    editor,
    terminal,
    form: browser.textarea,
    mail: mail.letter,
  };

  const userDataDir = join(folder, 'program');
  const program = await startProgram({
    display,
    userDataDir,
    args: microphone.args,
    env: {
      ZQ_TEST_MODE: '',
      ...(company ? { ZQ_API_SERVER: company.url } : outsideEnv(model.outside, recogniser.outside)),
    },
  });
  const dashboard = await program.page('dashboard');
  await createAccount(dashboard, email, fullName);
  await dashboard.getByRole('button', { name: 'Create Snippet' }).waitFor();

  const servicePid = (): number =>
    JSON.parse(readFileSync(join(userDataDir, 'service', 'service.json'), 'utf8')).pid;
  const client = await (company
    ? new Client(company.url).signIn(email, PASSWORD)
    : signInElsewhere(program, email));
  await saveCorrection(client);
  await saveOwnSnippets(client);
  const library = await (company ? company.join(client) : openLibrary(client, dice));
  // The account brings its AI commands along.
  await dashboard.reload();
  await switchExpansionOn(dashboard);
  const knowsLibrary = () =>
    dashboard.evaluate(
      async (size) =>
        Number((await window.tandrivel!.api.invoke('readMatcherDiagnostics')).indexSize) >= size,
      library.size(),
    );
  if (!(await waitUntil(knowsLibrary, 100, 20_000)))
    throw new Error('The program does not learn the snippets');
  await closeDashboard(display, dashboard);

  const press = (...keys: string[]) => display.tool('xdotool', 'key', '--delay', '30', ...keys);
  const suggestionsWindow = async () => {
    const found = await display
      .tool('xdotool', 'search', '--onlyvisible', '--name', 'Raradi Suggestions')
      .catch(() => '');
    return found.trim();
  };
  let restartedAt = Number.NEGATIVE_INFINITY;

  return {
    display,
    dice,
    client,
    program,
    applications,
    other,
    library,
    model,
    recogniser,
    keys: openRealKeys(display),
    press,
    ...createActivation(display, program, dice),
    suggestionsWindow,
    /** The row that Tab would take; empty when nothing is suggested. */
    async suggested() {
      if (!(await suggestionsWindow())) return '';
      const page = await program.page('suggestions');
      return (await page.getByRole('option', { selected: true }).allInnerTexts()).join(' ');
    },
    serviceReadyAt: () => restartedAt + SERVICE_BACK_MS,
    endService(signal: NodeJS.Signals) {
      process.kill(servicePid(), signal);
      restartedAt = Date.now();
      library.noteRestart();
    },
    async stop() {
      await program.stop();
      const endpoints = company ? [] : [model, recogniser];
      await Promise.all([editor, terminal, browser, mail, other, ...endpoints].map((it) => it.stop()));
      await bus.stop();
      await display.stop();
      microphone.remove();
      removeFolder(folder);
    },
  };
};
