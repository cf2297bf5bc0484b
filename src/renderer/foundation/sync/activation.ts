/** Steers the main process's matcher when the activation settings change, and the tutorial's demo snippet. */
import {
  isAsYouTypeBasedActivation,
  normalizeActivationMode,
  normalizeInlineExpansionStyle,
} from '#shared/activationModes.ts';
import type { RequestPayload } from '#shared/messages.ts';
import type { Id } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { authService } from '../authService.ts';
import { ask, request } from '../bridge.ts';
import type { DemoSnippet, HotkeyDemo } from './demoSnippet.ts';
import type { SyncOptions } from './syncRequests.ts';

export interface ActivationOptions {
  mode?: string;
  expansionStyle?: string;
  expandOnPunctuation?: boolean;
}

/** However fast the options change, one burst applies at most this many of them. */
const MAX_APPLICATIONS = 5;

interface Burst {
  done: Promise<void>;
  waiting: ActivationOptions | null;
}

interface Core {
  requestSync(userId: Id | null | undefined, options?: SyncOptions): Promise<unknown>;
  openCache(userId: Id): Promise<void>;
  demo: DemoSnippet;
}

const attempt = async (what: string, run: () => Promise<unknown>): Promise<void> => {
  try {
    await run();
  } catch (error) {
    console.error(`[resourceSyncService] ${what}`, error);
  }
};

export const createActivation = ({ requestSync, openCache, demo }: Core) => {
  let mainActive = authService.stringToBoolean(authService.getLocalStorageItem('ZQactive'));
  const bursts = new Map<string, Burst>();
  let demoUser: Id | null = null;
  let exerciseOnScreen = false;

  /** The matcher rests while the cache is refreshed; only the last step may wake it. */
  const applyOnce = async (userId: Id | null | undefined, options: ActivationOptions): Promise<void> => {
    const mode = normalizeActivationMode(options.mode);
    await attempt('applyActivationConfig: stop failed', () => request('stopMatcher'));
    if (userId) {
      await attempt('applyActivationConfig: fullResync failed', () =>
        requestSync(userId, { fullResync: true, delayMs: 0 }),
      );
    }
    // Signed out meanwhile: the matcher has been stopped for good.
    if (authService.isSigningOut()) return;
    await attempt('applyActivationConfig: set-config failed', () =>
      request('configureMatcher', {
        enabled: isAsYouTypeBasedActivation(mode) && mainActive,
        expansionStyle: normalizeInlineExpansionStyle(options.expansionStyle),
        expandOnPunctuation: options.expandOnPunctuation === true,
      }),
    );
  };

  const setHotkeyDemo = async (spec?: HotkeyDemo | null, userId?: Id | null): Promise<void> => {
    const isSet = demo.set(spec);
    const user = userId || demoUser;
    demoUser = isSet ? user : null;
    if (!user) return;
    await attempt('hotkey demo local write failed', async () => {
      if (!demo.isActive()) {
        await request('deleteCachedResource', { id: DEMO_ID });
        return;
      }
      await openCache(user);
      // The cache's own time, or none: the next sync must not believe that the library has been loaded.
      const serverTime = (await request('getResourceCacheSyncTime')) ?? '';
      // The lesson may have ended during these waits, and its snippet with it.
      if (!demo.isActive()) return;
      await request('applyResourceSync', {
        userId: user,
        updated: [demo.row(user)],
        deletedIds: [],
        fullSnapshot: false,
        serverTime,
      });
    });
  };

  return {
    setMainActive(on: unknown): void {
      mainActive = Boolean(on);
    },

    /** Callers that come while a burst runs share its end; only the latest of their options counts. */
    applyActivationConfig(userId?: Id | null, options: ActivationOptions = {}): Promise<void> {
      const key = String(userId ?? '');
      const running = bursts.get(key);
      if (running) {
        running.waiting = options;
        return running.done;
      }
      const burst: Burst = { done: Promise.resolve(), waiting: null };
      bursts.set(key, burst);
      burst.done = (async () => {
        let next: ActivationOptions | null = options;
        for (let count = 0; next && count < MAX_APPLICATIONS; count += 1) {
          await applyOnce(userId, next);
          next = burst.waiting;
          burst.waiting = null;
        }
        bursts.delete(key);
      })();
      return burst.done;
    },

    startInlineMatcher: (config: RequestPayload<'configureMatcher'>): Promise<void> =>
      attempt('startInlineMatcher error:', () => request('configureMatcher', config)),
    stopInlineMatcher: (): Promise<void> => attempt('stopInlineMatcher error:', () => request('stopMatcher')),

    setHotkeyDemo,

    setTutorialModalOpen(open: boolean, userId?: Id | null): void {
      demo.setModalOpen(Boolean(open));
      if (!open) {
        void ask('disarmTutorialDemo');
        if (!demo.isTryoutPending()) void setHotkeyDemo(null, userId);
      }
      if (userId) void requestSync(userId, { delayMs: 0 });
    },

    setDemoTryoutPending(pending: boolean, userId?: Id | null): void {
      demo.setTryoutPending(Boolean(pending));
      if (!pending && !demo.isModalOpen()) void setHotkeyDemo(null, userId);
      if (userId) void requestSync(userId, { delayMs: 0 });
    },

    isDemoTryoutPending: demo.isTryoutPending,

    setTutorialExerciseOnScreen(on: boolean): void {
      exerciseOnScreen = Boolean(on);
    },
    isTutorialExerciseOnScreen: (): boolean => exerciseOnScreen,
  };
};
