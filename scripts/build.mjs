// Builds what has changed since the last time, each part by itself: npm run build
import { mkdirSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const dist = join(root, 'dist');

/** Loaded from node_modules: they bring binaries of their own. */
const NATIVE = ['electron', 'better-sqlite3', 'uiohook-napi', 'koffi'];

const forNode = (entry, { format = 'es', external = NATIVE } = {}) => ({
  configFile: false,
  root,
  ssr: { noExternal: true, external, target: 'node' },
  build: {
    ssr: true,
    target: 'node24',
    minify: false,
    rolldownOptions: {
      input: entry,
      external,
      output: { format, entryFileNames: format === 'cjs' ? '[name].cjs' : '[name].js' },
    },
  },
});

/** One file that runs inside a page and loads nothing. */
const forPage = (entry, name, alias = {}) => ({
  configFile: false,
  root,
  resolve: { alias },
  build: {
    target: 'chrome140',
    minify: false,
    lib: { entry, formats: ['iife'], name: 'script', fileName: () => name },
  },
});

const PARTS = {
  pages: {
    sources: ['src/renderer', 'src/shared', 'vite.config.ts', 'scripts/pageHead.mjs'],
    configs: [{ configFile: join(root, 'vite.config.ts') }],
  },
  main: { sources: ['src/main', 'src/shared'], configs: [forNode({ main: 'src/main/main.ts' })] },
  service: { sources: ['service', 'src/shared'], configs: [forNode({ main: 'service/main.ts' })] },
  bridge: {
    sources: ['src/bridge', 'src/shared', 'desktop/page'],
    configs: [
      forNode({ preload: 'src/bridge/preload.ts' }, { format: 'cjs', external: ['electron'] }),
      forPage('src/bridge/preload.ts', 'preload.page.js', {
        electron: join(root, 'desktop/page/electron.ts'),
      }),
    ],
  },
  desktop: {
    // What starts the program when the user logs in: paths and menus call one file.
    launcher: ['node_modules/.bin/node', '--import', 'dist/desktop/register.js', 'dist/main/main.js'],
    sources: ['desktop'],
    configs: [
      forNode({ electron: 'desktop/electron.ts', register: 'desktop/register.ts' }),
      forPage('desktop/page/pageWorld.ts', 'pageWorld.js'),
    ],
  },
};

const COMMON = ['package.json', 'package-lock.json', 'scripts/build.mjs'];

const builtAt = (part) => {
  try {
    return statSync(join(dist, `.${part}`)).mtimeMs;
  } catch {
    return 0;
  }
};

/** Folders count too: their time changes when a file is taken away. */
const changedAfter = (path, time) => {
  const stat = statSync(path, { throwIfNoEntry: false });
  if (!stat) return false;
  if (stat.mtimeMs > time) return true;
  return stat.isDirectory() && readdirSync(path).some((name) => changedAfter(join(path, name), time));
};

/** The parts of the program that are older than their sources. */
export const staleParts = () =>
  Object.keys(PARTS).filter((part) => {
    const time = builtAt(part);
    return [...PARTS[part].sources, ...COMMON].some((source) => changedAfter(join(root, source), time));
  });

const filesIn = (folder) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)));

const DAY_MS = 24 * 60 * 60 * 1000;

/** File by file, so that a running program always finds whole ones, and those that it has yet to load. */
const moveInto = (target, folder) => {
  const files = filesIn(folder);
  // What others refer to comes first.
  files.sort(
    (a, b) => Number(/(^|\/)(main|index)\.[a-z]+$/.test(a)) - Number(/(^|\/)(main|index)\.[a-z]+$/.test(b)),
  );
  for (const file of files) {
    mkdirSync(dirname(join(target, file)), { recursive: true });
    renameSync(join(folder, file), join(target, file));
  }
  rmSync(folder, { recursive: true });
  const current = new Set(files);
  for (const file of filesIn(target)) {
    const path = join(target, file);
    if (!current.has(file) && Date.now() - statSync(path).mtimeMs > DAY_MS) rmSync(path);
  }
};

const writeLauncher = (path, words) => {
  const quote = (word) => `'${(word.startsWith('-') ? word : join(root, word)).replaceAll("'", `'\\''`)}'`;
  writeFileSync(path, `#!/bin/sh\nexec ${words.map(quote).join(' ')} "$@"\n`, { mode: 0o755 });
};

const buildPart = async (build, part) => {
  const started = new Date();
  const draft = join(dist, `.draft-${part}-${process.pid}`);
  try {
    for (const config of PARTS[part].configs) {
      await build({
        ...config,
        logLevel: 'warn',
        build: { ...config.build, outDir: draft, emptyOutDir: false },
      });
    }
    if (PARTS[part].launcher) writeLauncher(join(draft, 'start'), PARTS[part].launcher);
    moveInto(join(dist, part), draft);
  } finally {
    rmSync(draft, { recursive: true, force: true });
  }
  // Dated to the start: what was edited meanwhile is built the next time.
  const stamp = join(dist, `.${part}`);
  writeFileSync(stamp, '');
  const { utimesSync } = await import('node:fs');
  utimesSync(stamp, started, started);
};

export const buildStale = async () => {
  const parts = staleParts();
  if (parts.length === 0) return;
  const started = Date.now();
  mkdirSync(dist, { recursive: true });
  // The test runner names its own environment, and the pages would get the slow, talkative form of their parts.
  process.env.NODE_ENV = 'production';
  const { build } = await import('vite');
  await Promise.all(parts.map((part) => buildPart(build, part)));
  console.log(`Built ${parts.join(', ')} in ${((Date.now() - started) / 1000).toFixed(1)} s`);
};

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildStale();
