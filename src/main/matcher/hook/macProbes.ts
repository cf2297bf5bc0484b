/** What the watchdog asks on a Mac when no keys come: who hides them, or whether the hook has gone deaf. */
import { logger } from '#main/log.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { MatcherDeps } from '../matcherDeps.ts';
import type { MatcherState } from '../matcherState.ts';
import { uptimeSec } from './diagnostics.ts';
import { secureInputAppLabel } from './secureInputAppLabel.ts';

const log = logger('inlineMatcher');

const REPORTED_AT_TICK = 3;
const ACTIVE_BELOW_SEC = 60;

const seconds = (ms: number) => Math.round(ms / 1000);

interface Silence {
  now: number;
  /** When the hook last told of anything; 0 for never. */
  lastAnyEventAt: number;
  /** Below 0 when it can't be told. */
  osIdleSec: number;
  silenceMs: number;
  activeMaxS: number;
}

export const macTapSilentWhileUserActive = (silence: Silence): boolean => {
  const { now, lastAnyEventAt, osIdleSec, silenceMs, activeMaxS } = silence;
  return lastAnyEventAt > 0 && now - lastAnyEventAt > silenceMs && osIdleSec >= 0 && osIdleSec < activeMaxS;
};

interface Parts {
  deps: MatcherDeps;
  state: MatcherState;
  index: TriggerIndex;
  silenceMs: number;
  onSecureInput(app: string | null): void;
}

export const createMacProbes = ({ deps, state, index, silenceMs, onSecureInput }: Parts) => {
  const { macSecureInput: system, report } = deps;
  let since = 0;
  let ticks = 0;
  let reported = false;
  let reportedSilence = 0;

  const sinceSec = () => seconds(Date.now() - since);

  const endEpisode = () => {
    if (since) {
      log.info(`macOS Secure Input cleared after ${sinceSec()}s`);
      if (reported) report('mac_secure_input_cleared', { durationSec: sinceSec() });
    }
    since = 0;
    ticks = 0;
    reported = false;
  };

  const tellCulprit = async () => {
    const culprit = (await system?.findSecureInputCulprit().catch(() => null)) ?? null;
    const name = culprit?.name ?? null;
    report('mac_secure_input_active', {
      sinceSec: sinceSec(),
      app: secureInputAppLabel(name),
      pidKnown: culprit !== null,
    });
    onSecureInput(name);
  };

  return {
    secureInput(): void {
      if (system?.isSecureEventInputEnabled() !== true) {
        endEpisode();
        return;
      }
      if (deps.ourWindowHasRealFocus()) {
        ticks = 0;
        return;
      }
      since ||= Date.now();
      ticks += 1;
      if (reported || ticks < REPORTED_AT_TICK) return;
      reported = true;
      log.warn(`macOS Secure Input is ON for ${sinceSec()}s — the event tap receives no keys in any app`);
      void tellCulprit().catch((error) => log.warn('secure input was not told:', error));
    },

    silence(): void {
      const now = Date.now();
      const osIdleSec = deps.systemIdleSec();
      const lastAnyEventAt = Math.max(state.lastKeyAt, state.lastMouseAt);
      const silent = macTapSilentWhileUserActive({
        now,
        lastAnyEventAt,
        osIdleSec,
        silenceMs,
        activeMaxS: ACTIVE_BELOW_SEC,
      });
      if (!silent || lastAnyEventAt === reportedSilence) return;
      reportedSilence = lastAnyEventAt;
      const ago = (at: number) => (at ? seconds(now - at) : null);
      const facts = {
        lastKeySecondsAgo: ago(state.lastKeyAt),
        lastMouseSecondsAgo: ago(state.lastMouseAt),
        osIdleSec,
        secureInput: system?.isSecureEventInputEnabled() ?? null,
        inputMonitoring: system?.inputMonitoringAccess() ?? null,
        trusted: deps.readMacTrust?.() ?? null,
      };
      log.warn('watchdog (darwin): tap silent while the user is active — deaf tap', facts);
      report('inline_matcher_no_events', {
        os: 'darwin',
        signal: 'total_silence_user_active',
        ...facts,
        matcherUptimeSec: uptimeSec(state),
        indexSize: index.size,
      });
    },
  };
};
