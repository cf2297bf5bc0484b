/** Follows whether the program may read the keyboards and type, and brings the helper back once it may. */

import { sessionType } from '#main/displayServer.ts';
import type { EvdevDeviceReport, HelperEventKind } from '#main/helper/helperEvents.ts';
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import { logger } from '#main/log.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { EvdevDeafSentinel } from '../matcher/hook/evdevDeafSentinel.ts';
import type { LinuxInputSummary } from '../matcher/hook/lifecycle.ts';
import type { InputBackend } from './inputBackend.ts';
import { type LinuxInputProbe, probeLinuxInputAccess } from './inputProbe.ts';
import {
  deriveLinuxInputState,
  type HelperDeviceSummary,
  isFullSummary,
  type LinuxInputState,
  type UinputState,
} from './linuxInputState.ts';

const log = logger('inputAccess');

const PROBE_FRESH_MS = 1000;
const FIRST_POLL_MS = 1500;
const POLL_MS = 5000;
const POLLS_A_PROBE = 6;
const RESTART_EVERY_MS = 30_000;

const DEVICE_REPORTS = {
  'evdev-open': 'open',
  'evdev-hotplug': 'hotplug',
  'evdev-removed': 'removed',
  'evdev-permission-regained': 'regained',
} as const;

interface Parts {
  env: NodeJS.ProcessEnv;
  backend: InputBackend;
  helper: Pick<NativeHelper, 'on' | 'restart'>;
  sentinel: EvdevDeafSentinel;
  /** What the matcher's own report says of the devices. */
  showSummary(summary: LinuxInputSummary): void;
  report(event: string, properties: Record<string, unknown>): void;
  probe?: () => LinuxInputProbe;
}

export const createLinuxInputAccess = (parts: Parts) => {
  const { backend, helper, sentinel, report, probe: lookAtDevices = probeLinuxInputAccess } = parts;
  const session = sessionType(parts.env);
  const timers = timerBag();
  let state: LinuxInputState | null = null;
  let summary: HelperDeviceSummary | null = null;
  let helperUinput: UinputState = 'unknown';
  let probe: LinuxInputProbe | null = null;
  let probedAt = 0;
  let hadAccess: boolean | null = null;
  let restartedAt = 0;
  let polls = 0;

  const linuxInputAccess = (force = false) => {
    if (!probe || force || Date.now() - probedAt >= PROBE_FRESH_MS) {
      probe = lookAtDevices();
      probedAt = Date.now();
    }
    const heard = isFullSummary(summary) ? (summary.keyboards ?? 0) : 0;
    return {
      evdev: probe.keyboardsReadable > 0 || heard > 0,
      uinput: probe.uinput === 'ok' || helperUinput === 'ok',
    };
  };

  const restartHelperOnAccessGain = ({ evdev, uinput }: { evdev: boolean; uinput: boolean }) => {
    const access = evdev && uinput;
    const before = hadAccess;
    hadAccess = access;
    if (before === null || !access || !backend.wantsEvdev()) return;
    const gained = !before && !isFullSummary(summary);
    const choseWrongly =
      backend.knownReadable() === false && !summary && Date.now() - restartedAt > RESTART_EVERY_MS;
    if (!gained && !choseWrongly) return;
    restartedAt = Date.now();
    backend.forgetReadable();
    helper.restart();
  };

  const refresh = (reason: string): LinuxInputState | null => {
    const previous = state;
    try {
      state = deriveLinuxInputState({ wanted: backend.wantsEvdev(), probe, helper: summary, helperUinput });
    } catch {
      return state;
    }
    parts.showSummary({
      state: state.state,
      keyboards: summary?.keyboards ?? null,
      pointers: summary?.pointers ?? null,
      denied: state.denied,
      deaf: sentinel.isSuspected(),
    });
    const isNews = state.state !== previous?.state && (state.state !== 'x11' || previous !== null);
    if (!isNews) return state;
    const { needed, ok, keyboards, pointers, denied, uinput, source } = state;
    log.info(
      `state ${previous?.state ?? 'none'} -> ${state.state} (${reason}) keyboards=${keyboards} denied=${denied} uinput=${uinput}`,
    );
    report('linux_input_state', {
      state: state.state,
      needed,
      ok,
      keyboards,
      pointers,
      denied,
      uinput,
      source,
      reason,
      helperUp: summary !== null,
      prev: previous?.state ?? null,
      sessionType: session,
    });
    return state;
  };

  /** Afresh, since the helper has just told of a change. */
  const lookAgain = (kind: HelperEventKind) => {
    linuxInputAccess(true);
    refresh(`helper:${kind}`);
  };

  const noteDevices = (kind: keyof typeof DEVICE_REPORTS, event: EvdevDeviceReport) => {
    const previous = summary;
    const { keyboards = 0, pointers, denied, deniedUnknown, devices, added } = event;
    const regained = kind === 'evdev-permission-regained';
    summary = {
      keyboards,
      pointers: pointers ?? (regained ? previous?.pointers : undefined),
      denied: denied ?? previous?.denied,
      deniedUnknown,
      devices,
      at: Date.now(),
    };
    if (regained || keyboards > (previous?.keyboards ?? 0)) sentinel.noteKeyboardsGained();
    log.info('evdev devices', kind, summary);
    report('linux_input_devices', {
      phase: DEVICE_REPORTS[kind],
      keyboards,
      pointers: pointers ?? null,
      denied: denied ?? null,
      deniedUnknown: deniedUnknown ?? null,
      devices: devices ?? null,
      added: added ?? null,
      kind: event.kind ?? null,
    });
    lookAgain(kind);
  };
  for (const kind of Object.keys(DEVICE_REPORTS) as (keyof typeof DEVICE_REPORTS)[]) {
    helper.on(kind, (event) => noteDevices(kind, event));
  }

  helper.on('evdev-permission-denied', ({ reason, denied = 1, pointers, deniedUnknown }) => {
    summary = { keyboards: 0, pointers, denied, deniedUnknown, at: Date.now() };
    report('linux_input_permission_denied', {
      which: 'evdev',
      reason: reason ?? null,
      denied,
      pointers: pointers ?? null,
    });
    lookAgain('evdev-permission-denied');
  });
  helper.on('uinput-permission-denied', ({ reason }) => {
    helperUinput = reason === 'enoent' || reason === 'other' ? reason : 'eacces';
    report('linux_input_permission_denied', {
      which: 'uinput',
      reason: reason ?? null,
      denied: null,
      pointers: null,
    });
    lookAgain('uinput-permission-denied');
  });
  helper.on('uinput-ready', () => {
    helperUinput = 'ok';
    refresh('helper:uinput-ready');
  });
  helper.on('gone', ({ exited }) => {
    if (!exited) return;
    summary = null;
    helperUinput = 'unknown';
    sentinel.disarm();
    refresh('helper-exit');
  });

  const noteDeafness = () => {
    if (!state || !sentinel.evaluate(state.keyboards, state.uinput === 'ok')) return;
    const { domSinceEvdevKey, evdevKeys, silentSec } = sentinel.snapshot();
    log.warn(
      `deaf backend suspected: ${domSinceEvdevKey} keydowns in our window, 0 from the helper in ${silentSec}s`,
    );
    report('linux_input_deaf_suspected', {
      domKeydowns: domSinceEvdevKey,
      evdevKeysThisSession: evdevKeys,
      silentSec,
      keyboards: state.keyboards,
      pointers: state.pointers,
      state: state.state,
      sessionType: session,
    });
    refresh('deaf-suspected');
  };

  const poll = () => {
    if (!backend.wantsEvdev()) return;
    polls += 1;
    noteDeafness();
    if ((state?.state === 'ok' || isFullSummary(summary)) && polls % POLLS_A_PROBE !== 0) return;
    restartHelperOnAccessGain(linuxInputAccess());
    refresh('poll');
  };

  /** Looks at the devices, and at what follows from them. */
  const check = (reason: string, force = false) => {
    const access = linuxInputAccess(force);
    restartHelperOnAccessGain(access);
    return { ...access, state: refresh(reason) };
  };

  return {
    check,
    refresh,
    summary: () => summary,
    start() {
      timers.after('first', FIRST_POLL_MS, poll);
      timers.every('poll', POLL_MS, poll);
    },
    stop: timers.stopAll,
  };
};

export type LinuxInputAccess = ReturnType<typeof createLinuxInputAccess>;
