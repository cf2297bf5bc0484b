import type { X11Keyboard } from '#main/ports/x11/x11Keyboard.ts';
import type { ActiveLayout, LayoutBackend } from './layoutBackend.ts';
import { buildX11LayoutMap, readComposeKeys, readMovedKeys, readX11Keysyms } from './x11LayoutMap.ts';

const LOCK = 2;
/** Engraved Q, A and Y: they tell apart most layouts, also when nobody wrote their names down. */
const TELLING_KEYCODES = [24, 38, 29];

const MOST_GROUPS = 4;

export const x11LayoutBackend = (keyboard: X11Keyboard): LayoutBackend => {
  let known: ActiveLayout | null = null;
  let group = 0;
  let keysyms: number[][] = [];
  let composeKeys: ReadonlySet<number> = new Set();
  let movedKeys: ReadonlyMap<number, number> = new Map();

  /** The layouts as they were set up, the first one first. */
  const layouts = () => keyboard.rulesNames()?.[2]?.trim() ?? '';

  const readKeys = (): Pick<ActiveLayout, 'id' | 'revision'> => {
    const [, , layout = '', variant = ''] = keyboard.rulesNames() ?? [];
    const telling = TELLING_KEYCODES.map((keycode) => keyboard.keysymOf(keycode, group, 0));
    keysyms = readX11Keysyms(group, keyboard.keysymOf);
    composeKeys = readComposeKeys(keyboard.keysymOf);
    movedKeys = readMovedKeys(keyboard.keysymOf);
    return {
      id: [group, `${layout.trim()}|${variant.trim()}`, ...telling].join(':'),
      revision: keysyms.join(),
    };
  };

  return {
    system: 'linux',
    active() {
      const changes = keyboard.readChanges();
      if (known && !changes.keys && !changes.state) return known;
      const sameKeys = changes.keys ? null : known;
      // A failure on the way must not make the old answer look fresh.
      known = null;
      const state = keyboard.state();
      const sameGroup = state.group === group;
      group = state.group;
      known = {
        ...((sameGroup && sameKeys) || readKeys()),
        capsLock: (state.lockedModifiers & LOCK) !== 0,
      };
      return known;
    },
    composeKeys: () => composeKeys,
    movedKeys: () => movedKeys,
    activeMap: () => buildX11LayoutMap(keysyms),
    installedMaps: () =>
      layouts()
        .split(',')
        .slice(0, MOST_GROUPS)
        .map((_, index) => buildX11LayoutMap(readX11Keysyms(index, keyboard.keysymOf))),
    label() {
      const names = layouts();
      return names.includes(',') ? `${names}@${keyboard.state().group}` : names || null;
    },
  };
};
