import { createRequire } from 'node:module';
import { join } from 'node:path';
import { logger } from '#main/log.ts';

const log = logger('contextEngine');

/** What the add-on reads through Microsoft UI Automation; its answers are checked by whoever asks. */
export interface UiaAddon {
  selectParagraphAroundCaret(): unknown;
  getCaretRect?(): unknown;
  readFocusedContext?(): unknown;
}

interface Places {
  /** The folder of the main process's script. */
  script: string;
  application: string;
  resources: string;
  working: string;
  isPackaged: boolean;
}

const FILE = 'win_uia.node';
const RELEASE = ['native', 'build', 'Release', FILE];

/** A packaged program never loads code from wherever it happens to be started. */
export const uiaAddonFiles = ({ script, application, resources, working, isPackaged }: Places): string[] => [
  join(script, '..', ...RELEASE),
  join(application, ...RELEASE),
  ...(isPackaged ? [] : [join(working, 'src', ...RELEASE), join(working, ...RELEASE)]),
  join(resources, 'native', 'win_uia-win32-x64.node'),
  join(resources, ...RELEASE),
  join(resources, 'dist', ...RELEASE),
  join(resources, 'app.asar.unpacked', 'dist', ...RELEASE),
];

const require = createRequire(import.meta.url);

/** The first file that is the add-on; null when none is. */
export const loadUiaAddon = (
  files: readonly string[],
  load: (file: string) => unknown = require,
): UiaAddon | null => {
  for (const file of files) {
    try {
      const addon = load(file) as UiaAddon | null;
      if (typeof addon?.selectParagraphAroundCaret !== 'function') continue;
      log.info('UIA addon loaded:', file);
      return addon;
    } catch {
      // The add-on is not here: look in the next place.
    }
  }
  log.info('UIA addon unavailable — using the keystroke path');
  return null;
};
