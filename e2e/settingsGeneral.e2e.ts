/** Every setting, by what it changes where it counts: in another application, on the desktop, in all windows. */
import { existsSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { type ModelEndpoint, startModelEndpoint } from '#service/testing/modelEndpoint.ts';
import { type SpeechEndpoint, startSpeechEndpoint } from '#service/testing/speechEndpoint.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { CORRECTION_KEYS, saveCorrection } from './harness/aiCommand.ts';
import { type Display, startDisplay } from './harness/display.ts';
import { createMicrophone, type Microphone } from './harness/microphone.ts';
import {
  createAccount,
  signInElsewhere,
  switchExpansionOn,
  waitForExpansion,
  windowsStatus,
  writeSnippet,
} from './harness/newcomer.ts';
import { outsideEnv } from './harness/outsideEnv.ts';
import { type Panel, startPanel } from './harness/panel.ts';
import { type Program, startProgram } from './harness/program.ts';
import { openRealKeys, type RealKeys } from './harness/realKeys.ts';
import { removeFolder } from './harness/removeFolder.ts';
import { type BrowserPage, openBrowserPage } from './harness/targets.ts';
import { typeText } from './harness/typist.ts';

const EMAIL = 'grace@example.org';
/** What a change may take. */
const WITHIN_MS = 1000;
const WINDOWS = ['dashboard', 'quick-access', 'picker', 'preview', 'replacements', 'ai-command', 'dictation'];

const folder = mkdtempSync(join(tmpdir(), 'settings-'));
let display: Display;
let panel: Panel;
let microphone: Microphone;
let speech: SpeechEndpoint;
let model: ModelEndpoint;
let program: Program;
let page: Page;
let browser: BrowserPage;
let keys: RealKeys;
let elsewhere: Client;

const start = async () => {
  program = await startProgram({
    display,
    userDataDir: join(folder, 'data'),
    args: microphone.args,
    env: { ...outsideEnv(speech.outside, model.outside), ...panel.env, HOME: folder, ZQ_TEST_MODE: '' },
  });
  page = await program.page('dashboard');
};

beforeAll(async () => {
  display = await startDisplay();
  panel = await startPanel();
  microphone = createMicrophone();
  speech = await startSpeechEndpoint(() => 'spoken');
  model = await startModelEndpoint((text) => text.toUpperCase());
  await start();
  await createAccount(page, EMAIL, 'Grace Hopper');
  await writeSnippet(page, ';sig', 'Signature', 'Best regards');
  elsewhere = await signInElsewhere(program, EMAIL);
  const name = '<p><span data-placeholder="full-name" class="placeholder-token">Full name</span></p>';
  await elsewhere.post('/secured/resources', {
    key: 'name',
    prefix: ';',
    name: 'Name',
    value: name,
    type: 'text',
  });
  await saveCorrection(elsewhere);
  await page.reload();
  await switchExpansionOn(page);
  browser = await openBrowserPage(display);
  keys = openRealKeys(display);
});
afterAll(async () => {
  await Promise.all([program?.stop(), browser?.stop(), speech?.stop(), model?.stop()]);
  panel?.stop();
  await display?.stop();
  microphone?.remove();
  removeFolder(folder);
});

/** Types into an empty field, and answers what stands there once that has happened. */
const typed = async (text: string, isDone: (text: string) => boolean) => {
  await browser.textarea.focus();
  await typeText(display, text, 200);
  await waitUntil(async () => isDone(await browser.textarea.text()), 30, 1500);
  return browser.textarea.text();
};

/** How often something happens while a snippet expands. */
const whileExpanding = (count: () => number | Promise<number>) => async () => {
  const before = await count();
  expect(await typed(';sig', (text) => text === 'Best regards')).toBe('Best regards');
  // Sound and notice come after the text, on a busy computer much later.
  await waitUntil(async () => (await count()) > before, 50, 2500);
  return (await count()) - before;
};

/** Counts from the first question on. */
const chirps = () =>
  page.evaluate(() => {
    const seen = window as unknown as { chirps?: number };
    if (seen.chirps === undefined) {
      seen.chirps = 0;
      const { start } = AudioScheduledSourceNode.prototype;
      AudioScheduledSourceNode.prototype.start = function (...when) {
        if (this instanceof OscillatorNode && this.frequency.value === 880) seen.chirps! += 1;
        return start.apply(this, when);
      };
    }
    return seen.chirps;
  });
const notices = (title: string) => () => panel.notices.filter(([one]) => one === title).length;

/** What all windows agree on. */
const inWindows = (read: () => string) => async () => {
  const answers = await Promise.all(WINDOWS.map(async (name) => (await program.page(name)).evaluate(read)));
  return [...new Set(answers)].join();
};

/** Speaks, and answers with which microphone, in which language, and how it was drawn. */
const dictation = async () => {
  const overlay = await program.page('dictation');
  const seen = await overlay.evaluateHandle(() => {
    const seen = { arcs: 0, device: '' };
    const { arc } = CanvasRenderingContext2D.prototype;
    CanvasRenderingContext2D.prototype.arc = function (...shape) {
      seen.arcs += 1;
      return arc.apply(this, shape);
    };
    const { createMediaStreamSource } = AudioContext.prototype;
    AudioContext.prototype.createMediaStreamSource = function (stream) {
      seen.device = stream.getAudioTracks()[0]?.label ?? '';
      return createMediaStreamSource.call(this, stream);
    };
    return seen;
  });
  const { length } = speech.requests;
  await browser.textarea.focus();
  keys.down('ctrl', 'super');
  await pause(3000);
  keys.up('ctrl', 'super');
  await waitUntil(async () => (await browser.textarea.text()).includes('spoken'), 50, 5000);
  const { arcs, device } = await seen.jsonValue();
  return [device, speech.requests[length]?.fields.language, arcs > 0 ? 'circular' : 'bars'];
};

let resultsBefore = 0;
/** What is kept of an AI command that runs now. */
const keptResults = async () => {
  await typed('teh', () => true);
  await display.tool('xdotool', 'key', 'ctrl+a', CORRECTION_KEYS);
  await expect.poll(() => browser.textarea.text()).toBe('TEH');
  await page.getByRole('link', { name: 'Usage & Credits' }).click();
  await page.getByRole('tab', { name: 'Recent Results' }).click();
  const panel = page.getByRole('tabpanel');
  await panel
    .getByRole('list')
    .or(panel.getByText(/No saved results yet|Result history is off/))
    .first()
    .waitFor();
  const results = await panel.getByText('TEH').count();
  const fresh = results - resultsBefore;
  resultsBefore = results;
  return fresh;
};

/** How the editor of a new code snippet begins. */
const codeEditor = async () => {
  await page.getByRole('link', { name: 'My Snippets' }).click();
  await page.getByRole('button', { name: 'Create Snippet' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Code' }).click();
  const fields = ['Language', 'Theme', 'Tab Size'].map((name) =>
    page.getByRole('dialog').getByRole('combobox', { name }).innerText(),
  );
  const answer = await Promise.all(fields);
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  await page.getByRole('button', { name: 'Discard' }).click();
  await page.getByRole('dialog').waitFor({ state: 'hidden' });
  return answer;
};

const account = async () => (await elsewhere.get(`/secured/users/${elsewhere.id}`)).body.data;

const flip = (name: string) => () => page.getByRole('switch', { name }).click();
const select = async (field: string | RegExp, option: string) => {
  await page.getByRole('combobox', { name: field }).click();
  await page.getByRole('option', { name: option }).click();
};

const CONTROLS: {
  name: string;
  tab: 'General' | 'AI' | 'Account';
  change(): Promise<unknown>;
  what(): unknown;
  before: unknown;
  after: unknown;
  /** All windows draw it anew, one after the other, while a busy computer has other things to do. */
  isDrawnByAll?: boolean;
}[] = [
  {
    name: 'theme',
    tab: 'General',
    change: () => page.getByRole('radio', { name: /^light/ }).click(),
    what: inWindows(() => getComputedStyle(document.body).backgroundColor),
    before: 'rgb(28, 30, 34)',
    after: 'rgb(255, 255, 255)',
  },
  {
    name: 'start at login',
    tab: 'General',
    change: flip('Start Tandrivel'),
    what: () => existsSync(join(folder, '.config', 'autostart', 'tandrivel.desktop')),
    before: false,
    after: true,
  },
  {
    name: 'sound',
    tab: 'General',
    change: flip('Play a sound'),
    what: whileExpanding(chirps),
    before: 1,
    after: 0,
  },
  {
    name: 'notification',
    tab: 'General',
    change: flip('Show a notification'),
    what: whileExpanding(notices('Snippet Notification')),
    before: 0,
    after: 1,
  },
  {
    name: 'news by mail',
    tab: 'General',
    change: flip('Email me news'),
    what: async () => (await account()).emailSubscribe,
    before: false,
    after: true,
  },
  {
    name: 'usage data',
    tab: 'General',
    change: flip('Share usage data'),
    what: async () => [
      (await account()).telemetryConsent,
      await page.evaluate(() => localStorage.telemetryConsent),
    ],
    before: ['denied', 'denied'],
    after: ['granted', 'granted'],
  },
  {
    name: 'code editor',
    tab: 'General',
    async change() {
      await page.getByRole('button', { name: 'Code editor settings' }).click();
      await select('Language', 'Python');
      await select('Theme', 'Github');
      await select('Tab Size', '8');
      await page.getByRole('button', { name: 'Save' }).click();
    },
    what: codeEditor,
    before: ['JavaScript', 'Monokai', '2'],
    after: ['Python', 'Github', '8'],
  },
  {
    name: 'results that are kept',
    tab: 'AI',
    change: () => select('Keep my AI results', '7 days'),
    what: keptResults,
    before: 0,
    after: 1,
  },
  {
    name: 'dictation',
    tab: 'AI',
    async change() {
      await page.getByRole('radio', { name: 'Circular' }).click();
      await page.getByRole('combobox', { name: 'Select language' }).fill('Deu');
      await page.keyboard.press('Enter');
      await select(/[Mm]icrophone/, 'Fake Audio Input 2');
    },
    what: dictation,
    before: ['Fake Default Audio Input', 'en', 'bars'],
    after: ['Fake Audio Input 2', 'de', 'circular'],
  },
  {
    name: 'full name',
    tab: 'Account',
    async change() {
      await page.getByRole('textbox', { name: 'Full name' }).fill('Amazing Grace');
      await page.keyboard.press('Enter');
    },
    what: () => typed(';name', (text) => text.includes('Grace')),
    before: 'Grace Hopper',
    after: 'Amazing Grace',
  },
  {
    name: 'language',
    tab: 'General',
    change: () => select('Language', 'Deutsch'),
    what: inWindows(() => document.documentElement.lang),
    before: 'en',
    after: 'de',
    isDrawnByAll: true,
  },
];

test.each(CONTROLS)('$name', async ({ tab, change, what, before, after, isDrawnByAll }) => {
  expect(await what()).toEqual(before);
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('tab', { name: tab }).click();
  await change();
  await pause(WITHIN_MS);
  if (isDrawnByAll) await expect.poll(what).toEqual(after);
  else expect(await what()).toEqual(after);
});

test('all of it still holds after a restart', async () => {
  await program.stop();
  await start();
  await page.getByRole('link', { name: 'Einstellungen' }).waitFor();
  // The overlays load last.
  const areAllThere = async () => (await windowsStatus(page)).backgroundReady;
  await expect.poll(areAllThere, { timeout: 20_000 }).toBe(true);
  const [theme] = CONTROLS;
  await expect.poll(theme!.what, { timeout: 5000 }).toEqual(theme!.after);
  const language = CONTROLS.at(-1)!;
  await expect.poll(language.what).toEqual(language.after);
  // The others find their way by English names.
  await page.getByRole('link', { name: 'Einstellungen' }).click();
  await select('Sprache', 'English');
  await page.getByRole('link', { name: 'My Snippets' }).waitFor();
  await waitForExpansion(page);
  // The service takes calls at another address after each start.
  elsewhere = await signInElsewhere(program, EMAIL);
  for (const { name, what, after } of CONTROLS.slice(0, -1)) expect(await what(), name).toEqual(after);
});
