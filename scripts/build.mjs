// Builds what has changed since the last time, each part by itself: npm run build
import {
  chmodSync,
  cpSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const dist = join(root, 'dist');

/**
 * Makes a script a program: the shell hands it to the Node that the program itself runs on. The command line then
 * ends with the script's name. It runs all day: the switches keep it small.
 */
const RUNS_ITSELF = `#!/bin/sh
':' //; exec "\${TANDRIVEL_NODE:-node}" --lite-mode --single-threaded --max-old-space-size=32 "$0" "$@"
`;

/** Loaded from node_modules: they bring binaries of their own, or look for the shell by themselves. */
export const NATIVE = ['electron', 'electron-updater', 'better-sqlite3', 'uiohook-napi', 'koffi'];

/** Node reads plain ASCII several times as fast, and keeps it in half the memory. */
const asciiOnly = {
  name: 'ascii-only',
  generateBundle(_, bundle) {
    const escaped = (unit) => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`;
    for (const chunk of Object.values(bundle)) {
      // An escaped character, such as "\n", stays.
      chunk.code &&= chunk.code.replace(/\\?[^\0-\x7f]|\\[\s\S]/g, (found) =>
        found.at(-1) > '\x7f' ? escaped(found.at(-1)) : found,
      );
    }
  },
};

const forNode = (entry, { format = 'es', external = NATIVE } = {}) => ({
  configFile: false,
  root,
  ssr: { noExternal: true, external, target: 'node' },
  plugins: [asciiOnly],
  build: {
    ssr: true,
    target: 'node24',
    minify: false,
    rolldownOptions: {
      input: entry,
      external,
      output: {
        format,
        entryFileNames: format === 'cjs' ? '[name].cjs' : '[name].js',
        // Side by side, so that a part finds the threads that it starts.
        chunkFileNames: '[name]-[hash].js',
      },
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

/** The package's parts for windows and pictures, which would only take memory. */
const UNUSED_BY_HELPERS =
  /\/x11\/lib\/(xserver\/|keysyms|shm-provider|fdpass|ext\/(?!xinput|xtest|big-requests))/;

/** One file by itself, which the main process starts by its name. */
const nativeHelper = (name, entry) => {
  const config = forNode({ [name]: entry }, { format: 'cjs', external: ['koffi'] });
  config.plugins.push({
    name: 'small',
    load: (id) => (UNUSED_BY_HELPERS.test(id) ? 'module.exports = {};' : null),
  });
  config.build.minify = true;
  config.build.rolldownOptions.output.entryFileNames = '[name]';
  return config;
};

const PARTS = {
  pages: {
    sources: ['src/renderer', 'src/shared', 'vite.config.ts', 'scripts/pageHead.mjs'],
    configs: [{ configFile: join(root, 'vite.config.ts') }],
  },
  main: {
    sources: ['src/main', 'src/shared'],
    configs: [
      forNode({
        main: 'src/main/main.ts',
        tidyThread: 'src/main/cache/tidyThread.ts',
        windowsKeyHoldThread: 'src/main/ports/windows/windowsKeyHoldThread.ts',
      }),
    ],
    // Menus and notices read their texts one language at a time.
    copies: { 'src/shared/locales': 'locales' },
  },
  helpers: {
    // Where the main process looks for them when it runs from its sources.
    target: 'src/native',
    sources: ['src/helper', 'src/shared'],
    configs: [
      nativeHelper('tandrivel-helper-linux', 'src/helper/x11/main.ts'),
      nativeHelper('tandrivel-input-linux', 'src/helper/input/main.ts'),
      nativeHelper('tandrivel-helper.exe', 'src/helper/windows/main.ts'),
      nativeHelper('tandrivel-helper-macos', 'src/helper/mac/main.ts'),
    ],
    executable: true,
  },
  service: {
    sources: ['service', 'src/shared'],
    configs: [forNode({ main: 'service/main.ts', importThread: 'service/imports/importThread.ts' })],
  },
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
    sources: ['desktop', 'src/shared/accelerator.ts'],
    configs: [
      forNode({
        electron: 'desktop/electron.ts',
        register: 'desktop/register.ts',
        installed: 'desktop/installed.ts',
      }),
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

const times = new Map();

/** When anything in it changed last. Folders count too: their time changes when a file is taken away. */
const changedAt = (path) => {
  const known = times.get(path);
  if (known !== undefined) return known;
  const stat = statSync(path, { throwIfNoEntry: false });
  let latest = stat?.mtimeMs ?? 0;
  if (stat?.isDirectory()) {
    for (const name of readdirSync(path)) latest = Math.max(latest, changedAt(join(path, name)));
  }
  times.set(path, latest);
  return latest;
};

/** The parts of the program that are older than their sources. */
export const staleParts = () => {
  times.clear();
  return Object.keys(PARTS).filter((part) => {
    const time = builtAt(part);
    return [...PARTS[part].sources, ...COMMON].some((source) => changedAt(join(root, source)) > time);
  });
};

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

const makeExecutable = (path) => {
  writeFileSync(path, RUNS_ITSELF + readFileSync(path, 'utf8'));
  chmodSync(path, 0o755);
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
    for (const [from, to] of Object.entries(PARTS[part].copies ?? {})) {
      cpSync(join(root, from), join(draft, to), { recursive: true });
    }
    if (PARTS[part].executable) {
      for (const file of filesIn(draft)) if (!file.endsWith('.exe')) makeExecutable(join(draft, file));
      writeFileSync(join(draft, 'package.json'), '{ "type": "commonjs" }\n');
    }
    moveInto(join(root, PARTS[part].target ?? join('dist', part)), draft);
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
