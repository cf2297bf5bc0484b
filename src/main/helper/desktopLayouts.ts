/** The keyboard layouts that the user has chosen in the desktop's settings; X11 can't tell in a Wayland session. */
import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';

const TIMEOUT_MS = 3000;

/** As XKB writes them: one text each, with commas between the layouts. */
export interface DesktopLayouts {
  layouts: string;
  variants: string;
  options: string;
  /** The first layout is the active one. */
  latestFirst: boolean;
}

export type ReadOutput = (command: string, args: string[]) => Promise<string>;

const readOutput: ReadOutput = (command, args) =>
  new Promise((resolve, reject) => {
    execFile(command, args, { timeout: TIMEOUT_MS, encoding: 'utf8' }, (error, output) =>
      error ? reject(error) : resolve(output),
    );
  });

const orNothing = (variants: string) => (/[^,]/.test(variants) ? variants : '');

/** Such as [('xkb', 'us'), ('ibus', 'anthy'), ('xkb', 'de+nodeadkeys')]. */
export const readGnomeSources = (text: string): DesktopLayouts | null => {
  const sources = [...text.matchAll(/\('xkb', '([^']+)'\)/g)].map(([, source]) => source!.split('+'));
  if (sources.length === 0) return null;
  return {
    layouts: sources.map(([layout]) => layout).join(','),
    variants: orNothing(sources.map(([, variant = '']) => variant).join(',')),
    options: '',
    latestFirst: true,
  };
};

/** Such as ['ctrl:nocaps', 'grp:win_space_toggle']. Layouts are changed by GNOME itself, not by the keys' options. */
const readGnomeOptions = (text: string): string =>
  Array.from(text.matchAll(/'([^':]+:[^']+)'/g), ([, option]) => option!)
    .filter((option) => !option.startsWith('grp:'))
    .join(',');

export const readKdeSettings = (text: string): DesktopLayouts | null => {
  const section = /^\[Layout\]$([^[]*)/m.exec(text)?.[1] ?? '';
  const value = (key: string) => new RegExp(`^${key}=(.*)$`, 'm').exec(section)?.[1]?.trim() ?? '';
  const layouts = value('LayoutList');
  if (value('Use') !== 'true' || !layouts) return null;
  return {
    layouts,
    variants: orNothing(value('VariantList')),
    options: value('Options'),
    latestFirst: false,
  };
};

/** How the desktop's tool writes a setting that was never made. */
const UNSET = /^(\(unset\)|n\/a)$/;

export const readLocaleStatus = (text: string): DesktopLayouts => {
  const value = (name: string) =>
    new RegExp(`X11 ${name}: *(\\S+)`).exec(text)?.[1]?.replace(UNSET, '') ?? '';
  return {
    layouts: value('Layout'),
    variants: value('Variant'),
    options: value('Options'),
    latestFirst: false,
  };
};

/** The first of GNOME, KDE and the system that knows; null when none does. */
export const detectWaylandKeyboardLayouts = async (
  output = readOutput,
  home = homedir(),
): Promise<DesktopLayouts | null> => {
  const gnome = (key: string) => output('gsettings', ['get', 'org.gnome.desktop.input-sources', key]);
  const sources = [
    async () => {
      const found = readGnomeSources(await gnome('mru-sources'));
      return found && { ...found, options: await gnome('xkb-options').then(readGnomeOptions, () => '') };
    },
    async () => readKdeSettings(await readFile(join(home, '.config', 'kxkbrc'), 'utf8')),
    async () => readLocaleStatus(await output('localectl', ['status'])),
  ];
  for (const read of sources) {
    const found = await read().catch(() => null);
    if (found) return found;
  }
  return null;
};
