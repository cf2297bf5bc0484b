/** The program's pages in a plain browser: a real service behind them, a stand-in for the main process. */
import { join } from 'node:path';
import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import type { ServiceOptions } from '#service/startService.ts';
import type { Client } from '#service/testing/client.ts';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import type { NoticeName } from '#shared/messages.ts';
import type { Theme } from '#shared/records.ts';
import { SPARING } from './sparingBrowser.ts';

export interface Dashboard {
  browser: Browser;
  service: TestService;
  /** A page of its own storage, signed in unless the account is null; `path` such as "/manage-resources". */
  open(account: Client | null, path: string, options?: Options): Promise<Page>;
  stop(): Promise<void>;
}

interface Options extends BrowserContextOptions {
  theme?: Theme;
  /** A user whom the tutorial greets; others have been through it. */
  newcomer?: boolean;
  platform?: string;
  /** What the main process answers to a request. */
  answers?: Record<string, unknown>;
  /** Another window's page, by its folder. */
  window?: string;
}

/** Sends a notice as the main process does. */
export const notifyPage = (page: Page, name: NoticeName, payload?: unknown): Promise<void> =>
  page.evaluate(([name, payload]) => (window as unknown as { notify: Notify }).notify(name, payload), [
    name,
    payload,
  ] as const);

/** From now on the main process answers so, until the page is loaded anew. */
export const answerPage = (page: Page, answers: Record<string, unknown>): Promise<void> =>
  page.evaluate((answers) => {
    Object.assign((window as unknown as { answers: object }).answers, answers);
  }, answers);

type Notify = (name: string, payload: unknown) => void;

const BUILT_PAGES = join(import.meta.dirname, '..', '..', 'dist', 'pages');

/** Runs in the page, before its own scripts. */
const installBridge = (facts: { apiServer: string; platform: string; answers: Record<string, unknown> }) => {
  const messages: { name: string; payload: unknown }[] = [];
  const note = (name: string, payload: unknown) => messages.push({ name, payload });
  const listeners: [name: string, listener: (payload: unknown) => void][] = [];
  Object.assign(window, {
    messages,
    answers: facts.answers,
    notify(name: string, payload: unknown) {
      for (const [heard, listener] of [...listeners]) if (heard === name) listener(payload);
    },
    tandrivel: {
      isMacOs: facts.platform === 'darwin',
      platform: facts.platform,
      arch: 'x64',
      appVersion: '1.0.0',
      deviceId: 'device',
      deviceName: 'Test',
      telemetryMutedForTests: true,
      apiServer: facts.apiServer,
      api: {
        send: note,
        sendSync: () => false,
        invoke: async (name: string, payload: unknown) => {
          note(name, payload);
          return facts.answers[name];
        },
        receive(name: string, listener: (payload: unknown) => void) {
          const entry: (typeof listeners)[number] = [name, listener];
          listeners.push(entry);
          return () => void listeners.splice(listeners.indexOf(entry), 1);
        },
        receiveOnce: () => {},
        removeListener: () => {},
        removeAll: () => {},
      },
    },
  });
};

const keepSession = (session: Record<string, string>) => {
  // Expansion is off in most tests; the question at the start of the program would stand before everything.
  sessionStorage.setItem('zqOffLaunchChecked', '1');
  for (const [key, value] of Object.entries(session)) localStorage.setItem(key, value);
};

/** The pages lie in a folder, from which they are opened as the program does it. */
export const startDashboard = async (
  options: Partial<ServiceOptions> = {},
  pages = BUILT_PAGES,
  { scrollbars = false } = {},
): Promise<Dashboard> => {
  const service = await startTestService({
    // Of pages opened from files the browser says either this or that.
    origins: ['null', 'file://'],
    ...options,
  });
  const browser = await chromium.launch({
    executablePath: '/usr/bin/chromium',
    chromiumSandbox: process.getuid?.() !== 0,
    ...(scrollbars && { ignoreDefaultArgs: ['--hide-scrollbars'] }),
    args: ['--allow-file-access-from-files', ...SPARING],
  });

  return {
    browser,
    service,
    async open(
      account,
      path,
      {
        theme = 'dark',
        newcomer = false,
        platform = 'linux',
        answers = {},
        window = 'dashboard',
        ...options
      } = {},
    ) {
      await account?.patch(`/secured/users/${account?.id}`, { theme, resourcesTutorial: !newcomer });
      const context = await browser.newContext({ viewport: { width: 1280, height: 800 }, ...options });
      await context.addInitScript(installBridge, { apiServer: service.url, platform, answers });
      await context.addInitScript(keepSession, {
        theme,
        ...(account && {
          accessToken: account.accessToken,
          refresh_token: account.refreshToken,
          id: String(account.id),
          ...(!newcomer && { [`zqAppTourDone:${account.id}`]: '1' }),
          email: account.email,
        }),
      });
      const page = await context.newPage();
      await page.goto(`file://${pages}/${window}/index.html#${path}`);
      return page;
    },
    async stop() {
      await browser.close();
      await service.stop();
    },
  };
};
