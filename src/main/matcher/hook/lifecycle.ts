import { isPureWayland, isXWayland, sessionType } from '#main/displayServer.ts';
import { logger } from '#main/log.ts';
import { broadcast } from '#main/pages.ts';
import type { HookKeyDown, KeyboardHook } from '#main/ports/keyboardHook.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { SnackbarRequest } from '#shared/records.ts';
import type { HeldMatch } from '../heldMatch.ts';
import { buildKeySets, type KeySets } from '../keySets.ts';
import type { MatcherDeps } from '../matcherDeps.ts';
import type { MatcherKeyEvent } from '../matcherKeyEvent.ts';
import { clearBuffer, type InlineMatcherConfig, type MatcherState } from '../matcherState.ts';
import type { MacHookGate } from './macHookGate.ts';
import { onceReports } from './onceReports.ts';
import { maskEventProperties } from './telemetryPrivacy.ts';
import type { X11CaptureProbe } from './x11CaptureProbe.ts';

const log = logger('inlineMatcher');

const ERROR_LENGTH = 200;

export interface Lifecycle {
  start(options?: { silentTelemetry?: boolean }): void;
  /** The native hook keeps running, so that the next start is instant. */
  stop(): void;
  /** Answers whether the native hook was left running for the exiting process to end. */
  shutdown(options?: { skipNativeStop?: boolean }): boolean;
  setConfig(config: InlineMatcherConfig): void;
  setWaylandEvdevMode(on: boolean): void;
  /** For the self-test: the hook runs on, and nobody hears its keys. */
  detachKeys(): void;
  hasKeySource(): boolean;
  /** Why typed triggers can't expand on this computer, as long as that holds. */
  warning(): SnackbarRequest | null;
}

export interface LinuxInputSummary {
  state: string;
  /** Null while the helper has not said. */
  keyboards: number | null;
  pointers: number | null;
  denied: number;
  deaf: boolean;
}

interface LifecycleParts {
  deps: MatcherDeps;
  state: MatcherState;
  index: TriggerIndex;
  held: HeldMatch;
  x11Probe: X11CaptureProbe;
  macHook: MacHookGate;
  setKeySets(keySets: KeySets): void;
  onKeydown(event: MatcherKeyEvent): void;
  onKeyup(event: HookKeyDown): void;
  onMouseDown(): void;
  rebuildIndex(): void;
  rebuildIndexInSlices(): void;
  followLibrary(on: boolean): void;
  armWatchdog(): void;
  warmUp(): void;
  linuxInput(): LinuxInputSummary | null;
  scheduleReadinessPush(): void;
}

/** What goes wrong in a neighbour while starting or stopping must not keep the matcher from it. */
const quietly = (run: () => void) => {
  try {
    run();
  } catch (error) {
    log.warn('a step of starting or stopping failed:', error);
  }
};

/** Starts, stops and configures the matcher; nothing that fails here reaches the caller. */
export const createLifecycle = (parts: LifecycleParts): Lifecycle => {
  const { deps, state, index, held, x11Probe, macHook, rebuildIndex } = parts;
  const { platform, env, layout, report, offReminder, suggestions } = deps;
  const once = onceReports();
  const onLinux = platform === 'linux';
  let detachKeys = () => {};
  let detachMouse = () => {};

  const detach = () => {
    quietly(detachKeys);
    quietly(detachMouse);
    detachKeys = () => {};
    detachMouse = () => {};
  };

  const attach = (hook: KeyboardHook) => {
    state.tabHeld = false;
    detachKeys = hook.listenToKeys({ keydown: parts.onKeydown, keyup: parts.onKeyup });
    detachMouse = hook.listenToMouseDown(parts.onMouseDown);
  };

  const failedToStart = (reason: string, error: string | null) =>
    once(reason, () =>
      report(
        'inline_matcher_start_failed',
        maskEventProperties({ reason, os: platform, ...(error && { error: error.slice(0, ERROR_LENGTH) }) }),
      ),
    );

  let warning: SnackbarRequest | null = null;
  /** At the start no window may stand yet: each dashboard asks for it, too. */
  const warn = (text: SnackbarRequest) => {
    warning = text;
    once(`snackbar:${text.messageKey}`, () => broadcast('SnackbarRequest', text));
  };

  const missingHook = (error: string | null) => {
    log.warn('start called while the hook library is unavailable:', error);
    failedToStart('hook_library_unavailable', error);
    if (!onLinux) return;
    warn({
      messageKey: 'header.inlineLinuxLibMissing',
      message:
        'As-you-type expansion couldn’t start — a system input library is missing. On Debian/Ubuntu run: sudo apt install libxtst6 libxt6 — then restart Tandrivel Raradi.',
      type: 'warning',
    });
  };

  const pureWayland = () => {
    log.warn(
      'pure Wayland session without XWayland: the hook and key simulation cannot reach global keys — not starting',
    );
    warn({
      messageKey: 'header.inlineWaylandUnsupported',
      message:
        'As-you-type expansion needs one-time input access on this Wayland session. Click “Grant access” when Tandrivel Raradi asks — expansion works right after.',
      type: 'warning',
    });
    failedToStart('wayland_no_xwayland', null);
  };

  const startNativeHook = (hook: KeyboardHook): boolean => {
    if (state.nativeHookStarted) return true;
    try {
      hook.start();
      state.nativeHookStarted = true;
      macHook.created();
      return true;
    } catch (error) {
      log.error('the hook failed to start — rolled back:', error);
      detach();
      parts.followLibrary(false);
      failedToStart('native_start_threw', error instanceof Error ? error.message : String(error));
      macHook.failed();
      return false;
    }
  };

  const beginHookSession = () => {
    state.hookSessionStartedAt = Date.now();
    state.sessionKeydowns = 0;
    state.sessionOsReports = 0;
    state.firstSessionOsReportAt = 0;
    state.suspectTicks = 0;
  };

  const reportStart = () => {
    const summary = parts.linuxInput();
    report('inline_matcher_started', {
      expansionStyle: state.config.expansionStyle,
      expandOnPunctuation: state.config.expandOnPunctuation,
      os: platform,
      indexSize: index.size,
      nativeHookStarted: state.nativeHookStarted,
      ...(onLinux && { waylandEvdevMode: state.waylandEvdevMode }),
      ...(onLinux && summary && { waylandKeyboards: summary.keyboards, linuxInputState: summary.state }),
    });
  };

  const watchCapture = () => {
    if (onLinux && !state.waylandEvdevMode && sessionType(env) !== 'wayland') x11Probe.start();
  };

  const start: Lifecycle['start'] = ({ silentTelemetry = false } = {}) => {
    if (state.started) return;
    parts.armWatchdog();
    const { hook, error } = deps.loadHook();
    if (hook && error) {
      once('recovered', () =>
        report(
          'inline_matcher_recovered',
          maskEventProperties({ via: 'bundled_x11_libs', os: 'linux', error }),
        ),
      );
    }
    const evdev = state.waylandEvdevMode;
    if (!hook && !evdev) return missingHook(error);
    if (onLinux && !evdev && isPureWayland(env)) return pureWayland();
    if (evdev) log.info('Wayland/evdev backend active: keys come through the input helper');
    else if (onLinux && isXWayland(env)) {
      log.warn('Wayland session with XWayland: input setup is surfaced through the dashboard card');
    }

    if (!evdev && !macHook.mayCreateHook()) return;
    macHook.ensureTrusted();

    detach();
    parts.setKeySets(buildKeySets(hook?.keyCodes ?? {}));
    if (hook && !evdev) {
      attach(hook);
      if (!startNativeHook(hook)) return;
    }
    state.started = true;
    warning = null;
    state.firstStartedAt ||= Date.now();
    // While expansion is off nobody needs the triggers.
    const { enabled } = state.config;
    parts.followLibrary(enabled);
    watchCapture();
    beginHookSession();
    quietly(parts.warmUp);
    // A stop has emptied it, and the next trigger may be typed at once.
    if (enabled && index.size === 0 && deps.cache.hasAny()) parts.rebuildIndexInSlices();
    log.info(
      `started (v5-self-healing) enabled=${enabled} indexSize=${index.size} nativeHookStarted=${state.nativeHookStarted}`,
    );
    if (!silentTelemetry) reportStart();
  };

  /** What `stop` and `shutdown` have in common. */
  const release = () => {
    detach();
    quietly(() => deps.keyPresses?.stop());
    parts.followLibrary(false);
    index.clear();
    clearBuffer(state);
    // Whoever types here next may be somebody else.
    state.claimTail = '';
    held.drop();
    state.holdArmed = false;
    state.suppressionUntil = 0;
    state.pasteInFlight = false;
    state.started = false;
  };

  const stop = () => {
    x11Probe.stop('stop');
    release();
    state.queuedKeys = [];
    state.lastOsActivityAt = 0;
    state.sessionOsReports = 0;
    state.firstSessionOsReportAt = 0;
    state.suspectTicks = 0;
    offReminder?.endListening();
    log.info('stopped (soft — native hook still alive)');
  };

  return {
    start,
    stop,
    shutdown({ skipNativeStop = false } = {}) {
      release();
      quietly(() => layout.stopWatching());
      macHook.cancel();
      const leftRunning = state.nativeHookStarted && skipNativeStop;
      if (state.nativeHookStarted && !skipNativeStop) {
        try {
          deps.loadHook().hook?.stop();
        } catch (error) {
          log.error('the native hook failed to stop:', error);
        }
        state.nativeHookStarted = false;
      }
      log.info(`shutdown complete (native hook ${leftRunning ? 'left to the exiting process' : 'stopped'})`);
      return leftRunning;
    },
    setConfig(config) {
      const styleChanged = config.expansionStyle !== state.config.expansionStyle;
      state.config = { ...config };
      if (config.enabled) offReminder?.endListening();
      const { enabled, expansionStyle, expandOnPunctuation } = config;
      log.info(`setConfig enabled=${enabled} style=${expansionStyle} punctuation=${expandOnPunctuation}`);
      if (styleChanged) clearBuffer(state);
      // Also for those who use the hotkey: what the pages teach them depends on the keyboard, too.
      quietly(() => layout.startWatching());
      if (enabled) {
        start();
        if (state.started) {
          // The reminder that expansion is off may have started the hook before, when nobody looked.
          if (state.totalKeydowns === 0) watchCapture();
          parts.followLibrary(true);
          parts.rebuildIndexInSlices();
        } else rebuildIndex();
      } else {
        if (state.started) stop();
        offReminder?.considerListening();
      }
      quietly(parts.scheduleReadinessPush);
    },
    setWaylandEvdevMode(on) {
      const switchedOn = on && !state.waylandEvdevMode;
      state.waylandEvdevMode = on;
      quietly(() => suggestions?.setWaylandPopupMode(on));
      if (!switchedOn) return;
      detach();
      quietly(() => deps.keyPresses?.stop());
      clearBuffer(state);
    },
    detachKeys() {
      quietly(detachKeys);
      detachKeys = () => {};
    },
    warning: () => (state.config.enabled ? warning : null),
    hasKeySource: () => state.waylandEvdevMode || deps.loadHook().hook !== null,
  };
};
