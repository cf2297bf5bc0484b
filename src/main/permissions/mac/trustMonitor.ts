/** Follows the Accessibility permission as long as the program runs, and brings the keys back when it returns. */
import { logger } from '#main/log.ts';
import type { InlineMatcher } from '#main/matcher/createInlineMatcher.ts';
import { notify } from '#main/pages.ts';
import { timerBag } from '#shared/timerBag.ts';
import { decideOnTrustTick, NO_RETRY } from './trustTick.ts';

const log = logger('main');

const TICK_MS = 1000;
const RECHECK_DELAYS_MS = [1000, 2500, 5000];
const NOTIFIED_WITHIN_MS = 10_000;

/** The helper's own event tap needs the same permission. */
export interface PermissionOfHelper {
  isNeeded(): boolean;
  isAlive(): boolean;
  isRespawnScheduled(): boolean;
  /** Ends the helper's event tap; it comes back with the permission. */
  release(): void;
  forgetAttempts(): void;
}

interface Needs {
  matcher: Pick<InlineMatcher, 'getMacHookStatus' | 'ensureNativeHookTrusted'>;
  helper: PermissionOfHelper & { start(): void };
  readTrust(): boolean | null;
  noteNotification(): void;
  onNotification(heard: () => void): void;
  isQuitting(): boolean;
  relaunch(reason: string, via: string): Promise<boolean>;
}

export const createTrustMonitor = (needs: Needs) => {
  const { matcher, helper } = needs;
  const timers = timerBag();
  let previous: boolean | null = null;
  let permissionRetry = NO_RETRY;
  let notifiedAt = Number.NEGATIVE_INFINITY;
  let relaunching = false;

  const tick = (via: 'poll' | 'recheck') => {
    if (relaunching || needs.isQuitting()) return;
    const trusted = needs.readTrust();
    if (trusted === null) return;
    const matcherTapLive = matcher.getMacHookStatus().nativeHookStarted;
    const decision = decideOnTrustTick({
      now: Date.now(),
      permissionRetry,
      trusted,
      prevTrusted: previous,
      helperNeedsPermission: helper.isNeeded(),
      helperAlive: helper.isAlive(),
      respawnScheduled: helper.isRespawnScheduled(),
      matcherTapLive,
    });
    const { transition } = decision;
    previous = trusted;
    permissionRetry = decision.permissionRetry;
    if (transition === 'granted') helper.forgetAttempts();
    if (transition !== 'unchanged') {
      notify('MainWindow', 'macAccessibilityChanged', trusted);
      log.info(`Accessibility trust ${transition} (via ${via})`, { matcherTapLive, ...decision });
    }
    if (decision.killHelper) {
      log.warn('Accessibility revoked — releasing the PTT helper tap (ending its process)');
      helper.release();
    }
    if (decision.relaunchApp) {
      relaunching = true;
      log.warn('Accessibility revoked while the keyboard tap is live — relaunching to release it');
      const noticed = Date.now() - notifiedAt < NOTIFIED_WITHIN_MS ? 'notified' : 'silent';
      void needs.relaunch('accessibility_revoked', noticed).then((done) => {
        relaunching = done;
      });
      return;
    }
    if (decision.respawnHelper) {
      log.info(
        `Accessibility helper recovery attempt ${permissionRetry.attempts} (fresh process, fresh tap)`,
      );
      helper.start();
    }
    matcher.ensureNativeHookTrusted();
  };

  const guarded = (via: 'poll' | 'recheck') => () => {
    try {
      tick(via);
    } catch (error) {
      log.error('macTrustTick threw:', error);
    }
  };

  return {
    start(): void {
      timers.every('poll', TICK_MS, guarded('poll'));
      try {
        needs.onNotification(() => {
          notifiedAt = Date.now();
          needs.noteNotification();
          // Only the last change's checks count.
          for (const delay of RECHECK_DELAYS_MS) timers.after(`recheck-${delay}`, delay, guarded('recheck'));
        });
      } catch (error) {
        log.warn('could not subscribe to the Accessibility change notification — polling only:', error);
      }
    },
    stop: () => timers.stopAll(),
  };
};
