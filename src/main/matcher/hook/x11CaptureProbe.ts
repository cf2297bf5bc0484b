import { logger } from '#main/log.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { MatcherDeps } from '../matcherDeps.ts';
import type { MatcherState } from '../matcherState.ts';

const log = logger('inlineMatcher');

const POLL_MS = 120;
const LIMIT_MS = 600_000;
/** So many times a key was held on the X server while the hook heard none. */
const DEAD_AT_HITS = 8;

type StopReason = 'key_delivered' | 'disabled' | 'timeout' | 'no_xquerykeymap' | 'verdict' | 'error' | 'stop';

/** Some X servers take the hook and then give it no keys: another look at the keyboard finds out. */
export interface X11CaptureProbe {
  start(): void;
  stop(reason: StopReason): void;
  /** For the diagnostics: "running", why it stopped, or "never_started". */
  state(): string;
  hits(): number;
  /** The hook gets no keys in this session. */
  isCaptureDead(): boolean;
}

interface X11CaptureProbeParts {
  deps: MatcherDeps;
  state: MatcherState;
  uptimeSec(): number;
  sessionType(): string;
  onCaptureDead(): void;
}

export const createX11CaptureProbe = (parts: X11CaptureProbeParts): X11CaptureProbe => {
  const { deps, state, uptimeSec, sessionType, onCaptureDead } = parts;
  const timers = timerBag();
  let startedAt = 0;
  let stopReason: StopReason | null = null;
  let hits = 0;
  let dead = false;

  const stop = (reason: StopReason) => {
    if (!timers.has('poll')) return;
    timers.stop('poll');
    stopReason = reason;
  };

  const poll = () => {
    if (state.totalKeydowns > 0) return stop('key_delivered');
    if (state.waylandEvdevMode || !state.config.enabled) return stop('disabled');
    if (Date.now() - startedAt > LIMIT_MS) return stop('timeout');
    const pressed = deps.layout.x11PrintableKeyDown();
    if (pressed === null) return stop('no_xquerykeymap');
    if (!pressed) return;
    hits += 1;
    if (hits < DEAD_AT_HITS) return;
    dead = true;
    stop('verdict');
    log.warn(
      `X11 keyboard capture is dead — the X server saw ${hits} printable key presses while the hook delivered none; switching to the evdev backend`,
    );
    deps.report('x11_keyboard_capture_dead', {
      os: 'linux',
      uptimeSec: uptimeSec(),
      hits,
      totalMousedowns: state.totalMousedowns,
      sessionType: sessionType(),
    });
    onCaptureDead();
  };

  return {
    start() {
      if (dead || timers.has('poll')) return;
      hits = 0;
      stopReason = null;
      startedAt = Date.now();
      timers.every('poll', POLL_MS, () => {
        try {
          poll();
        } catch {
          stop('error');
        }
      });
    },
    stop,
    state: () => (timers.has('poll') ? 'running' : (stopReason ?? 'never_started')),
    hits: () => hits,
    isCaptureDead: () => dead,
  };
};
