/** macOS: native add-ons that give the keyboard to the application under a place on the screen. */
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { app } from 'electron';

export interface ScreenPoint {
  x: number;
  y: number;
}
/** Answers whether it worked; without an add-on it never does. */
export type FocusAtPoint = (point: ScreenPoint | null) => boolean;

interface Addon {
  focusAtPoint?(x: number, y: number): unknown;
}

interface Places {
  /** The folder of the main process's script. */
  script: string;
  application: string;
  resources: string;
  working: string;
  isPackaged: boolean;
}

export const macFocusFiles = (folder: 'native' | 'nativeFast', places: Places): string[] => {
  const { script, application, resources, working, isPackaged } = places;
  const file = join(folder, 'build', 'Release', 'macos_focus.node');
  return [
    join(script, '..', file),
    join(application, file),
    // Whoever fills the folder in which an installed program was started decides about nothing here.
    ...(isPackaged ? [] : [join(working, 'src', file), join(working, file)]),
    join(resources, 'dist', file),
    join(resources, 'app.asar.unpacked', 'dist', file),
  ];
};

/** The first file that can focus. */
const loadFirst = (files: readonly string[], load: (file: string) => unknown): Addon | null => {
  for (const file of files) {
    try {
      const addon = load(file) as Addon | null;
      if (typeof addon?.focusAtPoint === 'function') return addon;
    } catch {
      // The add-on is not here: look in the next place.
    }
  }
  return null;
};

export const focusWith = (files: readonly string[], load: (file: string) => unknown): FocusAtPoint => {
  const addon = loadFirst(files, load);
  return (point) => {
    try {
      return Boolean(point && addon?.focusAtPoint?.(Math.floor(point.x), Math.floor(point.y)));
    } catch {
      return false;
    }
  };
};

const isSwitchedOff = (env: NodeJS.ProcessEnv) =>
  ['1', 'true', 'yes'].includes(env.ZQ_DISABLE_NATIVE_FOCUS?.toLowerCase() ?? '');

/** Two add-ons that focus a window, the fast one first; both are loaded once. */
export const macFocusAddons = (): readonly [fast: FocusAtPoint, standard: FocusAtPoint] => {
  const never: FocusAtPoint = () => false;
  if (process.platform !== 'darwin') return [never, never];
  const script = import.meta.dirname;
  const places = {
    script,
    application: app.getAppPath(),
    resources: (process as { resourcesPath?: string }).resourcesPath ?? dirname(script),
    working: process.cwd(),
    isPackaged: app.isPackaged,
  };
  const load = createRequire(import.meta.url);
  const addon = (folder: 'native' | 'nativeFast') => focusWith(macFocusFiles(folder, places), load);
  return [addon('nativeFast'), isSwitchedOff(process.env) ? never : addon('native')];
};

/** Gives the keyboard to the application that had it before; some desktops never say that it is done. */
export const hideMacApp = (limitMs: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, limitMs);
    // Electron's types leave the event out.
    (app as unknown as NodeJS.EventEmitter).once('hide', () => resolve());
    app.hide?.();
  });
