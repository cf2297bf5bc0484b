// Sets up and builds what is missing, then runs the program: npm start -- [--hidden] [--user-data-dir=DIR] …
import { spawn, spawnSync } from 'node:child_process';
import { readdirSync, readFileSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { staleParts } from './build.mjs';
import { hasElectron, ownNode as node, root } from './places.mjs';
import { ensureSetup } from './setup.mjs';

const inDist = (...parts) => join(root, 'dist', ...parts);

const firstLine = (stream) =>
  new Promise((resolve) => stream.once('data', (data) => resolve(`${data}`.trim())));

/** Ends with this process, however it ends: the shell waits for the end of its input. */
const startVirtualDisplay = async () => {
  const script = `Xvfb -displayfd 3 -noreset -nolisten tcp -screen 0 1280x800x24 & server=$!
    read display <&4; DISPLAY=$display openbox --sm-disable 3>&- & manager=$!
    read end; kill $manager $server`;
  const child = spawn('sh', ['-c', script], { stdio: ['pipe', 'ignore', 'ignore', 'pipe', 'pipe'] });
  const display = `:${await firstLine(child.stdio[3])}`;
  child.stdio[4].end(`${display}\n`);
  child.unref();
  console.log(`There is no display, so the program runs on a virtual one, ${display}. To look at it with ImageMagick:
    DISPLAY=${display} import -window root screen.png`);
  return display;
};

/** When the program starts itself anew, the new process is no child of this one. */
const runsOn = (display, entry) => {
  const has = (pid, file, word) => readFileSync(`/proc/${pid}/${file}`, 'utf8').split('\0').includes(word);
  return readdirSync('/proc').some((pid) => {
    try {
      return has(pid, 'cmdline', entry) && has(pid, 'environ', `DISPLAY=${display}`);
    } catch {
      // No process, or somebody else's.
      return false;
    }
  });
};

/** Always the same: pages keep what they store by their address, the session too. */
const PAGES_PORT = 4177;

/** Serves the pages as they are edited; the program loads them from there. */
const servePages = async () => {
  const args = ['--host', '127.0.0.1', '--port', String(PAGES_PORT), '--strictPort'];
  const vite = join(root, 'node_modules', 'vite', 'bin', 'vite.js');
  const server = spawn(node, [vite, ...args], {
    cwd: root,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  process.once('exit', () => server.kill());
  // It has said why: another one has the port.
  server.once('exit', (status) => process.exit(status ?? 1));
  await firstLine(server.stdout);
  return `http://127.0.0.1:${PAGES_PORT}/`;
};

await ensureSetup('start');

const args = process.argv.slice(2);
const development = args.includes('--dev');

if (staleParts().length > 0) {
  const { status } = spawnSync(node, [join(root, 'scripts', 'build.mjs')], {
    stdio: 'inherit',
  });
  if (status !== 0) process.exit(status ?? 1);
}

// Its sandbox refuses root; for everybody else it stays.
const asRoot = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
const electron = [join(root, 'node_modules', 'electron', 'cli.js'), root, ...asRoot];
const desktop = ['--import', inDist('desktop', 'register.js'), inDist('main', 'main.js')];
const program = hasElectron() ? electron : desktop;

if (program === desktop && process.platform !== 'linux') {
  console.error(
    'Electron could not be fetched. Please try again when the network lets https://github.com through.',
  );
  process.exit(1);
}

const env = { ...process.env };
if (development) {
  env.ZQ_PAGES_SERVER = await servePages();
  // Pages from another address know nothing of the user's own session, and would end it.
  if (!args.some((arg) => arg.startsWith('--user-data-dir'))) {
    args.push(`--user-data-dir=${join(root, '.development')}`);
  }
}
// Electron can do without an X server where there is Wayland.
const hasDisplay = env.DISPLAY || (program === electron && env.WAYLAND_DISPLAY);
const needsDisplay = process.platform === 'linux' && !hasDisplay;
if (needsDisplay) {
  env.DISPLAY = await startVirtualDisplay();
  delete env.WAYLAND_DISPLAY;
  env.XDG_SESSION_TYPE = 'x11';
}

/** A second process would take a moment more, and memory all day. */
const runHere = async ([, register, main]) => {
  process.argv = [process.execPath, main, ...args];
  process.execArgv.push('--import', register);
  // Whoever looks for the program finds it by its own file, as after any other start.
  process.title = [process.argv0, ...process.argv.slice(1)].join(' ');
  await import(pathToFileURL(register));
  await import(pathToFileURL(main));
};

const runBeside = () => {
  const child = spawn(node, [...program, ...args], { env, stdio: 'inherit' });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.on(signal, () => {
      // What the program has started anew ends with its display.
      if (!child.kill(signal)) process.exit(1);
    });
  }
  child.once('exit', async (code, signal) => {
    const entry = program === desktop ? desktop.at(-1) : root;
    while (needsDisplay && runsOn(env.DISPLAY, entry)) await setTimeout(500);
    process.exit(signal ? 1 : (code ?? 0));
  });
};

const isOwnNode = process.execArgv.length === 0 && realpathSync(node) === realpathSync(process.execPath);
if (program === desktop && isOwnNode && !needsDisplay && !development) await runHere(desktop);
else runBeside();
