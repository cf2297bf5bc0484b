// Makes the installers for the system that it runs on, in dist/packages: npm run package
import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdirSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'electron-builder';
import { BUNDLED_X11_LIBS } from '../src/main/ports/x11/x11Libraries.ts';
import { APP_ID } from '../src/shared/appId.ts';
import { NATIVE } from './build.mjs';
import { ensureElectron } from './electron.mjs';
import { root } from './places.mjs';
import { makeStandIn, nameAsArchive } from './standIn.ts';

const work = join(root, 'dist', 'packaging');
const { packages } = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8'));

const needsOf = (name, found = new Set()) => {
  if (found.has(name)) return found;
  found.add(name);
  const { dependencies, optionalDependencies } = packages[`node_modules/${name}`] ?? {};
  for (const need of Object.keys({ ...dependencies, ...optionalDependencies })) needsOf(need, found);
  return found;
};

/** All others are part of the built files, or only build them. The helpers need koffi too, beside the archive. */
const loaded = new Set(
  NATIVE.filter((name) => name !== 'electron' && name !== 'koffi').flatMap((name) => [...needsOf(name)]),
);
const unused = Object.keys(packages)
  .map((path) => path.match(/^node_modules\/((?:@[^/]+\/)?[^/]+)$/)?.[1])
  .filter((name) => name && !loaded.has(name));

/** This system's copies, for desktops that lack some of them. */
const copyX11Libraries = () => {
  const known = spawnSync('/sbin/ldconfig', ['-p'], { encoding: 'utf8' }).stdout ?? '';
  const folder = join(work, 'linux-x11-libs');
  mkdirSync(folder, { recursive: true });
  for (const name of BUNDLED_X11_LIBS) {
    const path = known.match(new RegExp(`^\\s*${name.replaceAll('.', '\\.')} .*=> (.+)$`, 'm'))?.[1];
    if (path) copyFileSync(path, join(folder, name));
    else console.warn(`This system has no ${name}, so the package brings none.`);
  }
  return folder;
};

const { platform, arch, env } = process;
const inModules = (...path) => join(root, 'node_modules', ...path);
const hasElectron = await ensureElectron();
if (!hasElectron && platform !== 'linux') {
  console.error(
    'Electron could not be fetched. Please try again when the network lets https://github.com through.',
  );
  process.exit(1);
}
rmSync(work, { recursive: true, force: true });

/** What only compiles the packages, or belongs to other systems. */
const LEFT_OUT = [
  '!node_modules/node-addon-api/**',
  '!node_modules/better-sqlite3/{deps,src}/**',
  '!node_modules/uiohook-napi/{libuiohook,src}/**',
  `!node_modules/{better-sqlite3,uiohook-napi}/prebuilds/!(${platform}*-${arch}*)`,
  `!node_modules/{better-sqlite3,uiohook-napi}/prebuilds/!(${platform}*-${arch}*)/**`,
  '!**/*.{map,d.ts,md}',
];

await build({
  projectDir: root,
  config: {
    appId: APP_ID,
    directories: { output: 'dist/packages', buildResources: 'assets' },
    electronDist: hasElectron
      ? inModules('electron', 'dist')
      : makeStandIn(join(work, 'electron'), process.execPath),
    // The packages bring their binaries along.
    npmRebuild: false,
    asar: hasElectron,
    files: [
      'package.json',
      `dist/{main,pages,bridge,service${hasElectron ? '' : ',desktop'}}/**`,
      `!node_modules/{${unused.join(',')}}/**`,
      ...LEFT_OUT,
    ],
    extraResources: [
      { from: 'assets', to: 'assets' },
      { from: 'src/native', to: 'native' },
      {
        from: 'node_modules/koffi',
        to: 'node_modules/koffi',
        filter: ['*.{js,cjs,json,txt}', 'src/koffi/**/*.{js,cjs}'],
      },
      { from: 'node_modules/@koromix', to: 'node_modules/@koromix' },
      ...(platform === 'linux' ? [{ from: copyX11Libraries(), to: 'linux-x11-libs' }] : []),
    ],
    protocols: [{ name: 'Tandrivel Raradi', schemes: ['tandrivel'] }],
    // Where the installed program looks for newer ones.
    publish: env.ZQ_UPDATE_FEED ? [{ provider: 'generic', url: env.ZQ_UPDATE_FEED }] : null,
    linux: {
      target: hasElectron ? ['AppImage', 'deb'] : ['dir'],
      // The entry that starts it at login calls its icon so.
      executableName: 'tandrivel',
      category: 'Utility',
      icon: 'assets/icons',
      // The format asks for an address, and for the home page below; the project has neither yet.
      maintainer: 'Tandrivel Raradi <nobody@localhost>',
    },
    mac: {
      target: ['dmg', 'zip'],
      category: 'public.app-category.productivity',
      icon: 'assets/icons/mac/icon.icns',
      entitlements: 'scripts/entitlements.mac.plist',
      entitlementsInherit: 'scripts/entitlements.mac.plist',
      extendInfo: {
        NSMicrophoneUsageDescription: 'What you say becomes text while you hold the key to speak.',
      },
    },
    win: {
      target: ['nsis'],
      icon: 'assets/icons/256x256.png',
      // A script in spite of its name, which no certificate can sign.
      signExts: ['!tandrivel-helper.exe'],
    },
    extraMetadata: { homepage: 'https://localhost' },
  },
  [arch]: true,
});
if (!hasElectron) nameAsArchive(join(root, 'dist', 'packages', 'linux-unpacked'));
rmSync(work, { recursive: true, force: true });
const made = join(root, 'dist', 'packages');
console.log(
  hasElectron
    ? `\nThe installer lies in ${made}`
    : `\nThe program lies in a folder. It starts with ${join(made, 'linux-unpacked', 'tandrivel')}`,
);
// One of the packages listens to the process that started this one, and would wait for it for ever.
process.disconnect?.();
