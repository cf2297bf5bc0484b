/** What the program's own look at the devices and the helper's reports add up to. */
import type { LinuxInputProbe, OpenResult } from './inputProbe.ts';

/** The input helper's latest word on its devices; a full one names the pointers too. */
export interface HelperDeviceSummary {
  keyboards?: number;
  pointers?: number;
  denied?: number;
  deniedUnknown?: number;
  devices?: number;
  at: number;
}

export type UinputState = OpenResult | 'unknown';

export interface LinuxInputState {
  state: 'x11' | 'unknown' | 'keyboard_denied' | 'keyboard_partial' | 'no_keyboard' | 'uinput_denied' | 'ok';
  /** The user should run the setup. */
  needed: boolean;
  ok: boolean;
  keyboards: number;
  pointers: number;
  denied: number;
  uinput: UinputState;
  source: 'none' | 'probe' | 'helper' | 'merged';
}

interface Signs {
  /** The program reads the keyboards itself in this session. */
  wanted: boolean;
  probe: LinuxInputProbe | null;
  helper: HelperDeviceSummary | null;
  helperUinput: UinputState;
}

const NEEDS_SETUP = new Set(['keyboard_denied', 'keyboard_partial', 'uinput_denied']);

const nothingKnown = (state: 'x11' | 'unknown'): LinuxInputState => ({
  state,
  needed: false,
  ok: false,
  keyboards: 0,
  pointers: 0,
  denied: 0,
  uinput: 'unknown',
  source: 'none',
});

const stateOf = (keyboards: number, denied: number, uinput: UinputState): LinuxInputState['state'] => {
  if (denied > 0) return keyboards === 0 ? 'keyboard_denied' : 'keyboard_partial';
  if (keyboards === 0) return 'no_keyboard';
  if (uinput === 'unknown') return 'unknown';
  return uinput === 'ok' ? 'ok' : 'uinput_denied';
};

export const isFullSummary = (summary: HelperDeviceSummary | null): summary is HelperDeviceSummary =>
  typeof summary?.pointers === 'number';

export const deriveLinuxInputState = ({ wanted, probe, helper, helperUinput }: Signs): LinuxInputState => {
  if (!wanted) return nothingKnown('x11');
  if (!probe && !helper) return nothingKnown('unknown');
  const full = isFullSummary(helper) ? helper : null;
  const partial = full ? null : helper;

  const keyboards =
    probe || full ? Math.max(full?.keyboards ?? 0, probe?.keyboardsReadable ?? 0) : (partial?.keyboards ?? 0);
  const pointers = Math.max(full?.pointers ?? 0, probe?.pointersReadable ?? 0);
  const deniedToHelper = full && (full.denied ?? 0) + (full.deniedUnknown ?? 0);
  const denied = probe?.procReadable
    ? probe.keyboardsDenied
    : (deniedToHelper ?? probe?.keyboardsDenied ?? partial?.denied ?? 0);
  const uinput = helperUinput === 'unknown' ? (probe?.uinput ?? 'unknown') : helperUinput;

  const state = stateOf(keyboards, denied, uinput);
  return {
    state,
    needed: NEEDS_SETUP.has(state),
    ok: keyboards > 0 && denied === 0 && uinput === 'ok',
    keyboards,
    pointers,
    denied,
    uinput,
    source: probe ? (full ? 'merged' : 'probe') : 'helper',
  };
};
