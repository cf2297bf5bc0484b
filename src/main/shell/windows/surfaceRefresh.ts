/**
 * On Linux a window that was hidden may come back with what it showed before, or black. So each one gives way to a
 * fresh one while nobody needs it.
 */
import { logger } from '#main/log.ts';
import { winLog } from '#main/shell/winLog.ts';
import { errorMessage } from '#shared/plainError.ts';
import { timerBag } from '#shared/timerBag.ts';

const log = logger('surfaceRefresh');

export const AFTER_HIDE_MS = 1200;
const RETRY_MS = 500;
const MOST_RETRIES = 20;

const TAGS = {
  QuickAccessWindow: 'qaWin',
  ReplacementsWindow: 'replWin',
  MultipleResourcesWindow: 'pickerWin',
  PreviewResourcesWindow: 'previewWin',
} as const;
export type RefreshedKind = keyof typeof TAGS;
export const REFRESHED_KINDS = Object.keys(TAGS) as RefreshedKind[];

/** The windows in which the user types. */
const TYPING: readonly RefreshedKind[] = [
  'ReplacementsWindow',
  'MultipleResourcesWindow',
  'QuickAccessWindow',
];

interface RefreshNeeds {
  platform: NodeJS.Platform;
  /** Grows with every show and hide. */
  sessionOf(kind: RefreshedKind): number;
  /** Undefined when there is no such window. */
  isVisible(kind: RefreshedKind): boolean | undefined;
  isPasting(): boolean;
  /** Puts a fresh window into its place, once that one has loaded. */
  renew(kind: RefreshedKind): Promise<void>;
}

export const createSurfaceRefresh = (needs: RefreshNeeds) => {
  const timers = timerBag();

  const attempt = async (kind: RefreshedKind, session: number, retries: number): Promise<void> => {
    const tag = `[${TAGS[kind]}] linux surface refresh`;
    if (needs.sessionOf(kind) !== session || needs.isVisible(kind) !== false) return;
    const isOtherInUse = TYPING.some((other) => other !== kind && needs.isVisible(other));
    if (isOtherInUse || needs.isPasting()) {
      if (retries > 0) {
        timers.after(kind, RETRY_MS, () => void attempt(kind, session, retries - 1));
        return;
      }
      const why = isOtherInUse ? 'a typing window stayed visible' : 'execute lock never freed';
      winLog(`${tag} gave up (${why}) — next open self-heals`);
      return;
    }
    try {
      winLog(`${tag} — destroying poisoned hidden window, recreating fresh`);
      await needs.renew(kind);
      winLog(`${tag} done`);
    } catch (error) {
      log.warn('failed (next open self-heals):', errorMessage(error));
    }
  };

  return {
    /** One refresh of a kind waits at a time. */
    refreshLinuxHiddenSurface(kind: RefreshedKind, delayMs = AFTER_HIDE_MS): void {
      if (needs.platform !== 'linux' || timers.has(kind)) return;
      const session = needs.sessionOf(kind);
      timers.after(kind, delayMs, () => void attempt(kind, session, MOST_RETRIES));
    },
  };
};
