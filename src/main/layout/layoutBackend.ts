import type { InputLanguageCategory } from '#shared/records.ts';
import type { LayoutMap } from './layoutMap.ts';
import type { CjkLanguage } from './scripts.ts';

export interface ActiveLayout {
  /** Names the layout; another one has another id. */
  id: string;
  capsLock: boolean;
  /** Changes when somebody gave the keys of the same layout a new meaning. */
  revision?: string;
}

/** The operating system's own tables of what keys type. */
export interface LayoutBackend {
  readonly system: 'win' | 'mac' | 'linux';
  /** The layout of the application in front. Asked before every key; null when there is nothing to learn. */
  active(): ActiveLayout | null;
  /** The map of the layout that `active` named last. */
  activeMap(): LayoutMap;
  /** The maps of every layout that the user can switch to; on Windows of those in use, unless asked for all. */
  installedMaps(everyLayout: boolean): LayoutMap[];
  /** The hook codes of Compose keys: the two keys after one of them type a single character. */
  composeKeys?(): ReadonlySet<number>;
  /** The hook codes of keys that the user has given another key's meaning, with that one's code. */
  movedKeys?(): ReadonlyMap<number, number>;
  /** A short name of the active layout. */
  label(): string | null;
  /** The language code of the active layout where the system knows it, such as "de"; empty for one without a code. */
  language?(): string | null;
  /** What kind of keyboard it is, for a layout that says so itself. */
  kind?(): { category: InputLanguageCategory; cjk: CjkLanguage | null };
  /** The active input method types plain Latin letters now; null when it can't be told. */
  imeIsAlphanumeric?(): boolean | null;
}
