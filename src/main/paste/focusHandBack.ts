/** Gives the keyboard back to the application in front before a window of ours, and checks it before each chord. */
import { logger } from '#main/log.ts';
import { notify } from '#main/pages.ts';
import { type ForegroundWindow, type ForegroundWindowRef, orNull } from '#main/ports/foregroundWindow.ts';
import type { PasteOrigin } from '#shared/records.ts';
import {
  type PasteFocusProbes,
  POLL_MS,
  realClock,
  settleFocusHandback,
  verifySecondaryPasteFocus,
} from './pasteFocus.ts';
import type { OwnWindows, PasteTargets } from './pasteTargets.ts';

const log = logger('paste');

const LEAVES_WITHIN_MS = 250;

/** Another window has the keyboard: nothing was pressed. */
export class PasteCancelledError extends Error {
  readonly reason: 'ours' | 'other';
  constructor(reason: 'ours' | 'other', origin: PasteOrigin, step: string) {
    const what =
      reason === 'ours' ? 'one of our windows is still in front' : 'another application is in front';
    super(`Paste cancelled: ${what} (${origin}, ${step})`);
    this.reason = reason;
  }
}

/** To be awaited before each chord; throws when the keys would go elsewhere. */
export type PasteFocusCheck = (isPasteStep?: boolean) => Promise<void>;

export interface FocusHandBack {
  handBackPasteFocus(target: ForegroundWindowRef | null, origin: PasteOrigin): Promise<void>;
  createPasteFocusVerifier(target: ForegroundWindowRef | null, origin: PasteOrigin): PasteFocusCheck;
  /** None of the program's windows is in front any more. */
  hasLeft(): boolean;
  /** Returns as soon as none of the program's windows is in front, or where there is no telling. */
  waitForegroundLeavesApp(delayMs: number, limitMs: number): Promise<void>;
}

interface HandBackNeeds {
  platform: NodeJS.Platform;
  isWayland: boolean;
  windows: ForegroundWindow;
  own: OwnWindows;
  targets: Pick<PasteTargets, 'isOwnMainWindowTarget'>;
  report(event: string, props: Record<string, unknown>): void;
}

const inWords = (fields: Record<string, unknown>) =>
  Object.entries(fields)
    .map(([name, value]) => `${name}=${value}`)
    .join(' ');

export const createFocusHandBack = (needs: HandBackNeeds): FocusHandBack => {
  const { platform, isWayland, windows, own, targets, report } = needs;
  const { now, sleep } = realClock;
  const onX11 = platform === 'linux' && !isWayland;

  const foregroundIsOurs = () => orNull(() => windows.foregroundIsOurProcess(own.x11Ids()));

  const waitForegroundLeavesApp = async (delayMs: number, limitMs: number) => {
    const started = now();
    if (delayMs > 0) await sleep(delayMs);
    while (now() - started < limitMs && foregroundIsOurs() === true) await sleep(POLL_MS);
  };

  const probesOf = (target: ForegroundWindowRef | null): PasteFocusProbes => {
    if (platform === 'win32') {
      return {
        fgIsTarget: () => windows.foregroundIsWindow(target),
        fgIsOurs: () => windows.foregroundIsOurProcess(),
        focusReady: () => windows.foregroundHasKeyboardFocus(),
        restore: () => windows.restoreForegroundWindow(target),
      };
    }
    return {
      fgIsTarget: () => (onX11 ? windows.foregroundIsExactWindow(target) : null),
      fgIsOurs: () => (onX11 ? foregroundIsOurs() : own.hasFocus()),
      focusReady: () => null,
      restore: () => onX11 && windows.restoreForegroundWindow(target),
    };
  };
  /** Here the paste belongs into our own window: the others of ours are still in its way. */
  const probesOfOwnMain = (target: ForegroundWindowRef | null): PasteFocusProbes => {
    const probes = probesOf(target);
    const isThere = () => windows.foregroundIsExactWindow(target);
    return { ...probes, fgIsTarget: isThere, fgIsOurs: () => isThere() !== true && probes.fgIsOurs() };
  };

  const settleOnWindows = async (target: ForegroundWindowRef) => {
    const exact = targets.isOwnMainWindowTarget(target);
    const { fgIsTarget, focusReady, retried, ms } = await settleFocusHandback({
      now,
      sleep,
      restore: () => windows.restoreForegroundWindow(target),
      force() {
        const answer = windows.forceForegroundWindow(target);
        return exact ? windows.foregroundIsExactWindow(target) : answer;
      },
      fgIsTarget: () =>
        exact ? windows.foregroundIsExactWindow(target) : windows.foregroundIsWindow(target),
      focusReady: () => windows.foregroundHasKeyboardFocus(),
    });
    return { fg_is_target: fgIsTarget, focus_ready: focusReady, retried, ms };
  };

  return {
    hasLeft: () => foregroundIsOurs() === false,
    waitForegroundLeavesApp,
    async handBackPasteFocus(target, origin) {
      if (platform !== 'win32' && platform !== 'linux') return;
      let told = {};
      if (target !== null && platform === 'win32') told = await settleOnWindows(target);
      else if (target !== null) {
        windows.restoreForegroundWindow(target);
        if (!targets.isOwnMainWindowTarget(target)) await waitForegroundLeavesApp(0, LEAVES_WITHIN_MS);
      }
      const fields = { target_captured: target !== null, ...told };
      log.info(`hand-back ${inWords(fields)}`);
      report('paste_focus_handback', { origin, ...fields });
    },
    createPasteFocusVerifier(target, origin) {
      const probes = targets.isOwnMainWindowTarget(target) ? probesOfOwnMain(target) : probesOf(target);
      return async (isPasteStep = true) => {
        const step = isPasteStep ? 'paste' : 'segment';
        const verdict = await verifySecondaryPasteFocus(probes, {
          restore: isPasteStep && target !== null,
          ...(!isPasteStep && { stableMs: 0, focusWaitMs: 0 }),
        });
        const { ok, reason, restored, ms } = verdict;
        const target_captured = target !== null;
        const line = `verify ${inWords({ origin, step, target_captured, ok, reason, restored, ms })}`;
        if (ok) {
          if (isPasteStep || reason !== 'ready') log.info(line);
          return;
        }
        log.warn(`${line} — chord NOT sent`);
        report('paste_focus_cancelled', { origin, step, reason, target_captured, restored, ms });
        if (reason === 'ours') notify('MainWindow', 'PasteRefusedNotice', { origin });
        throw new PasteCancelledError(reason, origin, step);
      };
    },
  };
};
