import { sessionType } from '#main/displayServer.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { InlineMatcherDiagnostics } from '#shared/records.ts';
import { codePoints, countGraphemes } from '#shared/text.ts';
import type { MatcherDeps } from '../matcherDeps.ts';
import type { MatcherState } from '../matcherState.ts';
import { type OwnTrigger, prefixInKey } from '../starterPrefixes.ts';
import type { LinuxInputSummary } from './lifecycle.ts';
import type { MacHookGate } from './macHookGate.ts';
import type { X11CaptureProbe } from './x11CaptureProbe.ts';

interface DiagnosticsParts {
  deps: MatcherDeps;
  state: MatcherState;
  index: TriggerIndex;
  ownTriggers(): OwnTrigger[];
  x11Probe: X11CaptureProbe;
  macHook: Pick<MacHookGate, 'status'>;
  linuxInput(): LinuxInputSummary | null;
}

export const uptimeSec = ({ firstStartedAt }: MatcherState): number =>
  firstStartedAt ? Math.round((Date.now() - firstStartedAt) / 1000) : 0;

/** How the user's trigger prefix is typed on the active layout: "home", "absent", with which modifier. */
const prefixFindability = ({ layout }: MatcherDeps, ownTriggers: () => OwnTrigger[]): string | null => {
  try {
    if (!layout.isAvailable()) return null;
    for (const row of ownTriggers()) {
      const prefix = row.prefix?.trim() || prefixInKey(row);
      if (!prefix) continue;
      const [symbol = ''] = codePoints(prefix);
      if (layout.canTypeChar(symbol, false) !== true) return 'absent';
      return layout.keyComboForChar(symbol)?.modifier ?? 'home';
    }
    return 'none';
  } catch {
    return null;
  }
};

const orFalse = (question: () => boolean) => {
  try {
    return question();
  } catch {
    return false;
  }
};

/** Plain values only: telemetry copies every one of them. */
export const readDiagnostics = (parts: DiagnosticsParts): InlineMatcherDiagnostics => {
  const { deps, state, index, x11Probe, linuxInput } = parts;
  const { platform, env, layout } = deps;
  const input = linuxInput();
  const macHook = parts.macHook.status();
  const suppressedMsLeft = Math.max(0, state.suppressionUntil - Date.now());
  return {
    enabled: state.config.enabled,
    started: state.started,
    nativeHookStarted: state.nativeHookStarted,
    macHookStartDeferred: macHook.startDeferred,
    macHookRestartRequired: macHook.reason,
    decodeAvailable: orFalse(() => layout.isAvailable()),
    usFallbackFirstUsedAt: state.usFallbackFirstUsedAt || null,
    indexSize: index.size,
    hasDemoKey: index.hasDemo,
    totalKeydowns: state.totalKeydowns,
    totalMousedowns: state.totalMousedowns,
    osCrossCheckEnabled: state.osCrossCheckEnabled,
    osKeyboardSeenThisSession: state.lastOsActivityAt > state.firstStartedAt,
    linuxSessionType: platform === 'linux' ? sessionType(env) : null,
    waylandEvdevMode: state.waylandEvdevMode,
    waylandKeyboards: input?.keyboards ?? null,
    waylandPointers: input?.pointers ?? null,
    waylandDenied: input?.denied ?? null,
    linuxInputState: input?.state ?? null,
    evdevDeaf: input?.deaf ?? null,
    x11CaptureDead: x11Probe.isCaptureDead(),
    x11ProbeHits: x11Probe.hits(),
    x11ProbeState: x11Probe.state(),
    prefixFindability: prefixFindability(deps, parts.ownTriggers),
    matches: state.matches,
    misses: state.misses,
    suppressedCount: state.suppressedCount,
    bufferLen: state.buffer.length,
    pasteInFlight: state.pasteInFlight,
    heldMatchLength: countGraphemes(state.held?.match.matchedString ?? ''),
    suppressed: suppressedMsLeft > 0,
    suppressedMsLeft,
    expansionStyle: state.config.expansionStyle,
    expandOnPunctuation: state.config.expandOnPunctuation,
    uptimeSec: uptimeSec(state),
    os: platform,
    macInputMonitoring: deps.macSecureInput?.inputMonitoringAccess() ?? null,
    macSecureInput: deps.macSecureInput?.isSecureEventInputEnabled() ?? null,
  };
};
