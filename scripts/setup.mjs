// Installs what is missing: packages from the lock file, the project's own Node and, on Linux, system packages.
// Plain JavaScript for Node 20 and newer, since it runs before anything else is there.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ensureElectron } from './electron.mjs';
import { hasElectron, root, windows } from './places.mjs';

/**
 * What the program looks for, and the packages that bring it, by package manager. Where it says what happens `without`
 * them, it runs all the same.
 */
const NEEDS = {
  chromium: {
    programs: ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'],
    apt: 'chromium',
    dnf: 'chromium',
    pacman: 'chromium',
    zypper: 'chromium',
  },
  electron: {
    libraries: ['libgtk-3.so.0', 'libnss3.so', 'libgbm.so.1', 'libasound.so.2'],
    // The last one brings the library by whatever name it has there.
    apt: 'libgtk-3-0 libnss3 libgbm1 libasound2-plugins',
    dnf: 'gtk3 nss mesa-libgbm alsa-lib',
    pacman: 'gtk3 nss mesa alsa-lib',
    zypper: 'libgtk-3-0 mozilla-nss libgbm1 libasound2',
  },
  // Without them emoji, flags and some of the program's own languages are rows of boxes.
  fonts: {
    scripts: ['und-zsye', 'hi', 'ko', 'ja', 'zh'],
    without: 'Some characters will show as boxes.',
    apt: 'fontconfig fonts-inter fonts-noto-color-emoji fonts-lohit-deva fonts-wqy-microhei',
    dnf: 'fontconfig google-noto-color-emoji-fonts lohit-devanagari-fonts wqy-microhei-fonts',
    pacman: 'fontconfig noto-fonts noto-fonts-emoji wqy-microhei',
    zypper: 'fontconfig google-noto-coloremoji-fonts google-noto-sans-devanagari-fonts wqy-microhei-fonts',
  },
  input: {
    libraries: ['libXtst.so.6', 'libXt.so.6', 'libxkbcommon-x11.so.0', 'libX11-xcb.so.1', 'libXinerama.so.1'],
    apt: 'libxtst6 libxt6 libxkbcommon-x11-0 libx11-xcb1 libxinerama1',
    dnf: 'libXtst libXt libxkbcommon-x11 libX11-xcb libXinerama',
    pacman: 'libxtst libxt libxkbcommon-x11 libx11 libxinerama',
    zypper: 'libXtst6 libXt6 libxkbcommon-x11-0 libX11-xcb1 libXinerama1',
  },
  // Tells which program has asked for the clipboard.
  askers: {
    libraries: ['libXRes.so.1'],
    without: 'On a busy computer a snippet may now and then not arrive.',
    apt: 'libxres1',
    dnf: 'libXres',
    pacman: 'libxres',
    zypper: 'libXRes1',
  },
  display: {
    programs: ['Xvfb', 'openbox'],
    all: true,
    apt: 'xvfb openbox x11-xkb-utils',
    dnf: 'xorg-x11-server-Xvfb openbox xkbcomp',
    pacman: 'xorg-server-xvfb openbox xorg-xkbcomp',
    zypper: 'xorg-x11-server-Xvfb openbox xkbcomp',
  },
  pictures: {
    programs: ['import'],
    without: 'The virtual display can only be looked at with ImageMagick.',
    apt: 'imagemagick',
    dnf: 'ImageMagick',
    pacman: 'imagemagick',
    zypper: 'ImageMagick',
  },
  tests: {
    programs: ['xterm', 'xdotool', 'xclip', 'setxkbmap', 'xprop', 'xrandr', 'mousepad', 'import'],
    all: true,
    apt: 'xterm xdotool xclip x11-xkb-utils x11-utils x11-xserver-utils mousepad imagemagick',
    dnf: 'xterm xdotool xclip setxkbmap xprop xrandr mousepad ImageMagick',
    pacman: 'xterm xdotool xclip xorg-setxkbmap xorg-xprop xorg-xrandr mousepad imagemagick',
    zypper: 'xterm xdotool xclip setxkbmap xprop xrandr mousepad ImageMagick',
  },
  // Listens to what is spoken in tests.
  speech: {
    programs: ['pocketsphinx_continuous'],
    apt: 'pocketsphinx pocketsphinx-en-us',
    dnf: 'pocketsphinx pocketsphinx-models',
    pacman: 'pocketsphinx',
    zypper: 'pocketsphinx',
  },
};

const MANAGERS = {
  apt: { program: 'apt-get', install: 'apt-get install -y --no-install-recommends' },
  dnf: { program: 'dnf', install: 'dnf install -y' },
  pacman: { program: 'pacman', install: 'pacman -S --needed --noconfirm' },
  zypper: { program: 'zypper', install: 'zypper install -y' },
};

const onPath = (program) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, program)));

const LIBRARY_FOLDERS = ['/usr/lib/x86_64-linux-gnu', '/usr/lib/aarch64-linux-gnu', '/usr/lib64', '/usr/lib'];

const hasLibraries = (libraries) => {
  // Asking the system takes longer than all else here.
  if (LIBRARY_FOLDERS.some((folder) => libraries.every((name) => existsSync(join(folder, name)))))
    return true;
  const known = spawnSync('/sbin/ldconfig', ['-p'], { encoding: 'utf8' }).stdout;
  return !known || libraries.every((library) => known.includes(library));
};

const hasFonts = (scripts) => {
  const known = spawnSync('fc-list', [':', 'lang'], { encoding: 'utf8' }).stdout?.split(/[^a-z-]+/) ?? [];
  return scripts.every((script) => known.some((name) => name === script || name.startsWith(`${script}-`)));
};

const isMet = ({ programs = [], all = false, libraries = [], scripts = [] }) =>
  (programs.length === 0 || (all ? programs.every(onPath) : programs.some(onPath))) &&
  (libraries.length === 0 || hasLibraries(libraries)) &&
  (scripts.length === 0 || hasFonts(scripts));

/** For who installs by hand: of several browsers one is enough. */
const inWords = ({ programs = [], all, libraries = [], scripts }) => {
  if (scripts) return 'fonts for emoji, Hindi, Korean, Japanese and Chinese';
  if (programs.length > 1 && !all) return `one of ${programs.join(', ')}`;
  return [...programs, ...libraries].join(', ');
};

/** A problem that the user can solve: shown as it is, without a stack trace. */
class SetupProblem extends Error {}

const run = (command, args, { shell = false, env } = {}) => {
  const { status, error, signal } = spawnSync(command, args, {
    cwd: root,
    stdio: ['ignore', 'inherit', 'inherit'],
    shell,
    env: { ...process.env, ...env },
  });
  return !error && !signal && status === 0;
};

/** What the lock file names and node_modules lacks. Optional packages may belong to another system. */
const missingPackages = () => {
  const installed = join(root, 'node_modules', '.package-lock.json');
  if (!existsSync(installed)) return ['all'];
  const read = (path) => JSON.parse(readFileSync(path, 'utf8')).packages;
  const have = read(installed);
  return Object.entries(read(join(root, 'package-lock.json')))
    .filter(([path, { optional, version }]) => path && !optional && have[path]?.version !== version)
    .map(([path]) => path);
};

const installPackages = () => {
  if (missingPackages().length === 0) return;
  console.log('Installing the packages of package-lock.json (npm ci) …');
  // The packages bring their binaries along; a build of their own would need a compiler. They run on the
  // project's own Node, so npm's remarks about the machine's older one mean nothing.
  const args = ['ci', '--ignore-scripts', '--no-audit', '--no-fund', '--loglevel=error'];
  if (!run('npm', args, { shell: windows })) {
    throw new SetupProblem(
      'npm could not install the packages; its own message stands above. Then run this again.',
    );
  }
};

const installSystemPackages = (names) => {
  if (process.platform !== 'linux') return;
  const missing = names.map((name) => NEEDS[name]).filter((need) => !isMet(need));
  if (missing.length === 0) return;
  const found = Object.entries(MANAGERS).find(([, { program }]) => onPath(program));
  const [manager, { install } = {}] = found ?? [];
  const packages = missing.map((need) => need[manager]).join(' ');
  const tell = (advice) => {
    if (missing.some(({ without }) => !without)) throw new SetupProblem(advice);
    console.log([...missing.map(({ without }) => without), advice].join(' '));
  };
  if (process.getuid?.() !== 0 || manager !== 'apt') {
    const list = missing.map((need) => `\n    ${inWords(need)}`).join('');
    const advice = found
      ? `Some system packages are missing. Please type:\n\n    sudo ${install} ${packages}\n`
      : `Please install these with your system's package manager:\n${list}\n`;
    tell(advice);
    return;
  }
  console.log(`Installing system packages: ${packages} …`);
  const env = { DEBIAN_FRONTEND: 'noninteractive' };
  const quiet = ['-qq', '-o', 'Dpkg::Use-Pty=0'];
  run('apt-get', ['update', ...quiet], { env });
  if (
    !run('apt-get', ['install', '-y', '--no-install-recommends', ...quiet, ...packages.split(' ')], { env })
  ) {
    tell(`apt-get could not install them; its message stands above. By hand: ${install} ${packages}`);
  }
};

/**
 * Sets up what `purpose` needs ("start", "test" or "service") and ends the process with a plain message when it can't.
 * When everything is there it takes a few milliseconds.
 */
export const ensureSetup = async (purpose = 'start') => {
  try {
    if (Number(process.versions.node.split('.')[0]) < 20) {
      throw new SetupProblem(`Node 20 or newer is needed; this is ${process.version}.`);
    }
    installPackages();
    // It runs on servers too, which have no desktop.
    if (purpose === 'service') return;
    const needs = ['input', 'askers', 'fonts'];
    // Where Electron's binary can be had, nobody needs a browser.
    const onElectron = purpose === 'start' ? await ensureElectron() : hasElectron();
    needs.push(onElectron ? 'electron' : 'chromium');
    if (purpose === 'test') needs.push('display', 'tests', 'speech', 'chromium');
    else if (!process.env.DISPLAY) needs.push('display', 'pictures');
    installSystemPackages([...new Set(needs)]);
  } catch (error) {
    if (!(error instanceof SetupProblem)) throw error;
    console.error(`\n${error.message}`);
    process.exit(1);
  }
};

if (process.argv[1] === fileURLToPath(import.meta.url)) await ensureSetup(process.argv[2]);
