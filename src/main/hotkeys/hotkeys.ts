/**
 * Every key chord that the program listens to in other applications stands in this one table. Rows come and go
 * with their features; the table alone binds and frees them.
 */
import { logger } from '#main/log.ts';
import type { GlobalShortcuts } from '#main/ports/globalShortcuts.ts';

const log = logger('hotkeys');

/** A stroke that the desktop and the helper both report is one. On a busy computer one of them is late. */
const SAME_STROKE_MS = 2000;

type Road = 'desktop' | 'helper';

export type HotkeyKind = 'resource' | 'preview' | 'quickAccess' | 'aiEnhance' | 'aiCommand';

export interface Hotkey {
  /** Such as "resource", "aicommand:7" or "suggest:tab"; a row put under an id replaces the earlier one. */
  id: string;
  /** The chord as the shell writes it: "CommandOrControl+Shift+K". */
  accelerator: string;
  press(): void;
  /** Asked whenever the table binds; left out: always. */
  wanted?(): boolean;
  /** What the user is told when the chord can't be had; left out: nothing, the feature has another way. */
  kind?: HotkeyKind;
  /** False for a key that must not reach the application as well: then only the desktop may grant it. */
  watched?: false;
}

/** The second road to a chord, where the desktop refuses it: a helper program that watches the keyboard. */
export interface ChordWatches {
  /** True when the chord is watched; `alsoBound` when the desktop has granted it as well. */
  arm(id: string, accelerator: string, press: () => void, alsoBound: boolean): boolean;
  unwatch(id: string): void;
}

interface HotkeysNeeds {
  shortcuts: GlobalShortcuts;
  /** Says once a refusal that the chord is not to be had. */
  refused(kind: HotkeyKind, accelerator: string): void;
}

export interface Hotkeys {
  /** Adds or replaces rows, and binds those that are wanted now. */
  put(...rows: Hotkey[]): void;
  /** Frees a chord, and forgets its row. */
  remove(...ids: string[]): void;
  /** Binds every row anew: after expansion was switched, or when the desktop may have lost some. */
  bindAll(): void;
  isBound(id: string): boolean;
  /** When the table last tried to bind it. */
  triedAt(id: string): Date | undefined;
  rows(): readonly Hotkey[];
  useWatches(watches: ChordWatches): void;
  /** Says that a chord is not to be had, as the table itself does. */
  refused(kind: HotkeyKind, accelerator: string): void;
}

export const createHotkeys = ({ shortcuts, refused }: HotkeysNeeds): Hotkeys => {
  const rows = new Map<string, Hotkey>();
  /** How each row's chord reaches the program, by the row's id. */
  const bound = new Map<string, { accelerator: string; byDesktop: boolean; watched: boolean }>();
  const tries = new Map<string, Date>();
  /** By id: when strokes were told that the other road has yet to tell. */
  const strokes = new Map<string, Record<Road, number[]>>();
  let watches: ChordWatches | undefined;

  const free = (id: string) => {
    const held = bound.get(id);
    if (!held) return;
    bound.delete(id);
    if (held.byDesktop) shortcuts.unregister(held.accelerator);
    if (held.watched) watches?.unwatch(id);
  };

  const isEcho = (id: string, road: Road) => {
    const told = strokes.get(id) ?? { desktop: [], helper: [] };
    const other = road === 'desktop' ? 'helper' : 'desktop';
    const now = Date.now();
    for (const one of [road, other] as const) told[one] = told[one].filter((at) => now - at < SAME_STROKE_MS);
    strokes.set(id, told);
    if (told[other].shift() !== undefined) return true;
    told[road].push(now);
    return false;
  };

  const press = (id: string, road: Road) => () => {
    // A chord that comes late, after its row has gone or changed, does nothing.
    const row = rows.get(id);
    if (!row || !bound.has(id) || row.wanted?.() === false || isEcho(id, road)) return;
    try {
      row.press();
    } catch (error) {
      log.warn(`${id} failed:`, error);
    }
  };

  const bind = (row: Hotkey) => {
    free(row.id);
    const { id, accelerator, kind } = row;
    if (!accelerator || row.wanted?.() === false) return;
    tries.set(id, new Date());
    const byDesktop = shortcuts.register(accelerator, press(id, 'desktop'));
    const watched =
      (row.watched !== false && watches?.arm(id, accelerator, press(id, 'helper'), byDesktop)) || false;
    if (byDesktop || watched) bound.set(id, { accelerator, byDesktop, watched });
    else if (kind) refused(kind, accelerator);
  };

  return {
    put(...given) {
      for (const row of given) {
        rows.set(row.id, row);
        bind(row);
      }
    },
    remove(...ids) {
      for (const id of ids) {
        free(id);
        rows.delete(id);
      }
    },
    bindAll() {
      // All are free before the first is bound: two rows may have exchanged their chords.
      for (const id of [...bound.keys()]) free(id);
      for (const row of rows.values()) bind(row);
    },
    isBound: (id) => bound.has(id),
    triedAt: (id) => tries.get(id),
    rows: () => [...rows.values()],
    useWatches(next) {
      watches = next;
    },
    refused,
  };
};
