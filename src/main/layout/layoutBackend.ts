import type { LayoutMap } from './layoutMap.ts';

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
}
