/** Two editors that handle each key by themselves, as many web applications have them, in pages of Chromium. */
import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { build } from 'vite';
import type { Display } from '../harness/display.ts';
import { clickInto, type Target } from '../harness/targets.ts';

/** Outside the project, which has no use for them. */
const FOLDER = join(tmpdir(), `tandrivel-web-editors-${userInfo().uid}`);
const PACKAGES = {
  '@xterm/xterm': '6.0.0',
  react: '19.3.1',
  'react-dom': '19.3.1',
  slate: '0.147.7',
  'slate-dom': '0.147.3',
  'slate-react': '0.146.1',
};
/** With the keys that empty each. */
const EDITORS = { slate: ['ctrl+a', 'Delete'], xterm: ['ctrl+u'] };

const installPackages = () => {
  const wanted = JSON.stringify({ private: true, type: 'module', dependencies: PACKAGES });
  const list = join(FOLDER, 'package.json');
  if (existsSync(join(FOLDER, 'node_modules')) && readFileSync(list, 'utf8') === wanted) return;
  mkdirSync(FOLDER, { recursive: true });
  writeFileSync(list, wanted);
  const words = ['install', '--ignore-scripts', '--no-audit', '--no-fund'];
  execFileSync('npm', words, { cwd: FOLDER, stdio: ['ignore', 'ignore', 'inherit'] });
};

const pageOf = async (name: string) => {
  cpSync(join(import.meta.dirname, 'web'), FOLDER, { recursive: true });
  await build({
    configFile: false,
    root: FOLDER,
    logLevel: 'warn',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      outDir: name,
      lib: { entry: join(FOLDER, `${name}.js`), formats: ['iife'], name, fileName: () => 'script.js' },
    },
  });
  const file = join(FOLDER, name, 'index.html');
  writeFileSync(
    file,
    `<!doctype html><meta charset="utf-8"><title>${name}</title><div id="root"></div><script src="script.js"></script>`,
  );
  return `file://${file}`;
};

const opensAs =
  (name: keyof typeof EDITORS) =>
  async (display: Display, beside: Page): Promise<Target> => {
    installPackages();
    const page = await beside.context().newPage();
    await page.goto(await pageOf(name));
    return {
      bringToFront: () => page.bringToFront(),
      async focus() {
        await clickInto(display, page, '#field');
        await display.tool('xdotool', 'key', '--delay', '20', ...EDITORS[name]);
      },
      text: () => page.evaluate(() => (window as unknown as { typed(): string }).typed()),
      stop: () => page.close(),
    };
  };

export const webEditors = { slate: opensAs('slate'), xterm: opensAs('xterm') };
