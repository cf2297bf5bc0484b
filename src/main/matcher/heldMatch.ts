import type { TriggerMatch } from '#main/triggers/activationEngine.ts';
import type { TimerBag } from '#shared/timerBag.ts';
import { type Firing, firingOf } from './firing.ts';
import type { MatcherState } from './matcherState.ts';

/** How long a trigger waits for the rest of a longer one. */
export const HOLD_MS = 350;

/** A complete trigger waits here while the next key may still make a longer one of it. */
export interface HeldMatch {
  hold(match: TriggerMatch): void;
  drop(): void;
  /** The match, unless the text has changed since. */
  current(): TriggerMatch | null;
}

export const createHeldMatch = (
  state: MatcherState,
  timers: TimerBag,
  fire: (firing: Firing, path: 'instant') => void,
): HeldMatch => {
  const drop = () => {
    if (!state.held) return;
    state.held = null;
    timers.stop('hold');
  };
  const current = () => (state.held?.buffer === state.buffer ? state.held.match : null);

  return {
    hold(match) {
      state.held = { match, buffer: state.buffer };
      state.holdArmed = true;
      timers.after('hold', HOLD_MS, () => {
        const waited = current();
        drop();
        if (!waited || state.pasteInFlight || !state.config.enabled) return;
        state.buffer = '';
        fire(firingOf(waited), 'instant');
      });
    },
    drop,
    current,
  };
};
