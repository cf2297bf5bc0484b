/** What the areas of the main process are given: the parts of the program that several of them lean on. */
import type { MainErrorReport, SessionProfile } from '#shared/records.ts';
import type { resourceCache, resourceCacheEvents } from './cache/resourceCache.ts';
import type { Hotkeys } from './hotkeys/hotkeys.ts';
import type { ClipboardPort } from './ports/clipboard.ts';
import type { ProgramWindows } from './ports/programWindows.ts';
import type { SettingsStore } from './settingsStore.ts';

export interface Program {
  userDataFolder: string;
  settings: SettingsStore;
  cache: typeof resourceCache;
  cacheEvents: typeof resourceCacheEvents;
  clipboard: ClipboardPort;
  hotkeys: Hotkeys;
  windows: ProgramWindows;
  /** The account that the dashboard handed over last. */
  profile(): SessionProfile | undefined;
  isQuitting(): boolean;
  /** Ends this process, because another one takes its place. */
  quit(): void;
  /** Starts the program anew with these arguments, and ends this process. False when it could not. */
  relaunch(args: string[]): Promise<boolean>;
  /** The program is about to end for an update, so its windows close for good; or it is not, after all. */
  markQuittingForUpdate(on: boolean): void;
  ourWindowHasRealFocus(): boolean;
  /** The dashboard comes up with the keyboard; it is made anew when there is none. */
  openDashboard(): void;
  /** Greys out the tray icon, or brings its colours back. */
  showSwitchedOff(off: boolean): void;
  /** Something that its menu shows has changed. */
  refreshTray(): void;
  /** Since the user last touched keyboard or mouse; -1 when it can't be told. */
  systemIdleSec(): number;
  /** A usage event; without the user's consent it goes nowhere. */
  report(event: string, properties?: Record<string, unknown>): void;
  reportError(report: MainErrorReport): void;
}
