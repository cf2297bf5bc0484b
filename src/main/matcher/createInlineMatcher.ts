import { sessionType } from '#main/displayServer.ts';
import { logger } from '#main/log.ts';
import type { HookKeyDown } from '#main/ports/keyboardHook.ts';
import { ActivationEngine } from '#main/triggers/activationEngine.ts';
import { holdsText } from '#main/triggers/holdsText.ts';
import { createTriggerIndex, snippetRow } from '#main/triggers/triggerIndex.ts';
import { matchEntry, triggerLiteral } from '#main/triggers/triggerPattern.ts';
import type { Id, InlineMatcherDiagnostics } from '#shared/records.ts';
import { countGraphemes } from '#shared/text.ts';
import { timerBag } from '#shared/timerBag.ts';
import { type ComposedKeys, createComposedKeys } from './composedKeys.ts';
import { createCompositionCheck } from './compositionCheck.ts';
import { createDecodeKey } from './decodeKey.ts';
import { createDemoControls, type DemoControls } from './demoControls.ts';
import { createDemoSlot } from './demoSlot.ts';
import { createExpansionReadiness, type ExpansionReadiness } from './expansionReadiness.ts';
import { createFireTrigger } from './fireTrigger.ts';
import type { Firing, FiringPath } from './firing.ts';
import { createFiringNotices } from './firingNotices.ts';
import { createFlight } from './flight.ts';
import { createHeldMatch } from './heldMatch.ts';
import { readDiagnostics, uptimeSec } from './hook/diagnostics.ts';
import { createLifecycle, type Lifecycle, type LinuxInputSummary } from './hook/lifecycle.ts';
import { createMacHookGate, type HookStatus } from './hook/macHookGate.ts';
import { createWatchdog, type Watchdog } from './hook/watchdog.ts';
import { createX11CaptureProbe } from './hook/x11CaptureProbe.ts';
import { createInjectionProbe } from './injectionProbe.ts';
import { createReportInlineFailure } from './inlineFailure.ts';
import { buildKeySets, HOOK_KEYS } from './keySets.ts';
import { leavesTriggers } from './leavesTriggers.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import { fromHelperKey, type HelperKeyEvent } from './matcherKeyEvent.ts';
import { clearBuffer, isPasting, newMatcherState } from './matcherState.ts';
import { createMovedKeys } from './movedKeys.ts';
import { createOnKeydown } from './onKeydown.ts';
import { createProcessKey } from './processKey.ts';
import { createRebuildIndex } from './rebuildIndex.ts';
import { createOwnTriggers, type OwnTrigger } from './starterPrefixes.ts';
import { createTriggerRemoval } from './triggerRemoval.ts';

const log = logger('inlineMatcher');

/** A suggestion never replaces more than this. */
const ACCEPTED_WORD_GRAPHEMES = 48;

const FAILURE_TEXTS: Record<FiringPath, string> = {
  punctuation: 'async expansion error (punctuation):',
  delimiter: 'async expansion error:',
  'word-on-delimiter': 'async expansion error (word-on-delimiter):',
  instant: 'async instant expansion error:',
  'hard-reset': 'async expansion error (hard-reset):',
  'suggestion-accept': 'suggestion accept expansion error:',
};

/** Watches the keyboard for typed triggers, as long as the process lives. */
export interface InlineMatcher
  extends Pick<Lifecycle, 'start' | 'stop' | 'shutdown' | 'setConfig' | 'warning' | 'setWaylandEvdevMode'>,
    Pick<Watchdog, 'forceReinitialize'> {
  readonly readiness: ExpansionReadiness;
  ownTriggers(): OwnTrigger[];
  disable(): void;
  /** Whether typed triggers are to expand, as the last configuration says. */
  isEnabled(): boolean;
  setSuppressed(on: boolean): void;
  getStats(): { matches: number; misses: number; suppressed: number };
  getDiagnostics(): InlineMatcherDiagnostics;

  ingestWaylandKey(event: HelperKeyEvent): void;
  resetBufferForPointer(): void;
  acceptSuggestion(id: Id, typedWord: string, insertedChar: string): void;
  getClaimPhraseTail(): string;
  isSuggestionSurfaceEnabled(): boolean;
  /** A snippet is on its way: nothing else should keep the program busy. */
  isPasting(): boolean;
  /** What the keys have spelled is still in the hands of an input method. */
  isComposing(typed: string): boolean | Promise<boolean>;

  forceWatchdogTick(): void;
  noteSessionTransition(): void;
  __testSimulateDeafHook(): void;
  /** A key that nobody has pressed, on the same way as the others. */
  __testFeedKeydown(event: HookKeyDown): void;
  setOsCrossCheckEnabled(on: boolean): void;
  recordOsKeyboardActivity(): void;
  setLinuxInputDiagnostics(summary: LinuxInputSummary): void;
  setOnKeyboardBlocked(callback: () => void): void;
  setOnElevatedBlock(callback: () => void): void;
  setOnX11CaptureDead(callback: () => void): void;
  /** Another program hides what is typed; its name when it is known. */
  setOnMacSecureInput(callback: (app: string | null) => void): void;
  setOnMacHookRestartRequired(callback: (reason: string) => void): void;
  ensureNativeHookTrusted(): void;
  getMacHookStatus(): HookStatus;

  demo: DemoControls;
}

export const createInlineMatcher = (deps: MatcherDeps): InlineMatcher => {
  const { platform, layout, cache, keys, suggestions } = deps;
  const state = newMatcherState();
  const callbacks = {
    keyboardBlocked: () => {},
    elevatedBlock: () => {},
    x11CaptureDead: () => {},
    macSecureInput: (_app: string | null) => {},
    macHookRestartRequired: (_reason: string) => {},
  };
  let keySets = buildKeySets({});
  let linuxInput: LinuxInputSummary | null = null;

  const engine = new ActivationEngine();
  const index = createTriggerIndex();
  const demo = createDemoSlot(state, () => layout.getActiveInputLanguageCategory());
  const { ownTriggers, learn: learnOwnTriggers } = createOwnTriggers(deps);
  const readiness = createExpansionReadiness({ layout, ownTriggers, state, index, demo });
  const { scheduleReadinessPush } = readiness;
  const { rebuildIndex, rebuildIndexInSlices, followLibrary } = createRebuildIndex({
    deps,
    state,
    engine,
    index,
    demo,
    learnOwnTriggers,
    scheduleReadinessPush,
  });
  const decodeKey = createDecodeKey(deps, state, () => keySets);

  // Typing and firing need each other: a firing hands back the keys that came meanwhile.
  const flight = createFlight({
    state,
    keySets: () => keySets,
    isComposeKey: layout.isComposeKey,
    decodeKey,
    processKey: (event) => press(event, processKey),
    isKeyboardGrabbed: () => deps.isKeyboardGrabbed?.() ?? false,
    composesLetters: (afterShift) => composedKeys?.composesLetters(afterShift) ?? false,
  });
  // The helper that reads the keyboards doesn't tell of the one it types on.
  const probe = createInjectionProbe(() => platform === 'linux' && !state.waylandEvdevMode);
  const notices = createFiringNotices(demo, deps.ourWindowHasRealFocus);
  const fireTrigger = createFireTrigger({
    deps,
    state,
    index,
    flight,
    probe,
    removal: createTriggerRemoval(deps, probe),
    notices,
    isComposing: (typed) => isComposing(typed),
    reportInlineFailure: createReportInlineFailure(deps, () => callbacks.elevatedBlock()),
  });
  const schedule = (firing: Firing, path: FiringPath) => {
    held.drop();
    // The snippet will stand between what was typed and what comes.
    state.claimTail = '';
    flight.begin();
    // On the next turn: the hook's callback must return at once.
    setImmediate(() =>
      fireTrigger(firing).catch((error) => {
        log.error(FAILURE_TEXTS[path], error);
        flight.end();
      }),
    );
  };
  const held = createHeldMatch(state, timerBag(), schedule);
  const processKey = createProcessKey({
    deps,
    state,
    keySets: () => keySets,
    engine,
    index,
    held,
    flight,
    decodeKey,
    schedule,
    watchBareWord: demo.watchBareWord,
    isDemoLiteral: demo.isDemoLiteral,
  });
  const onUserKeydown = createOnKeydown({ deps, state, keySets: () => keySets, decodeKey, processKey });
  const composedKeys =
    deps.inputMethod &&
    createComposedKeys({
      inputMethod: deps.inputMethod,
      state,
      foreground: deps.foreground,
      takeTyped: onUserKeydown,
      composed() {
        held.drop();
        suggestions?.onKeyProcessed('', true, '', false);
      },
    });
  const press: ComposedKeys['press'] = composedKeys?.press ?? ((event, take) => take(event));
  const isComposing = createCompositionCheck(deps, composedKeys);

  const movedKeys = createMovedKeys(layout);
  const onKeydown = (event: HookKeyDown) => {
    state.heardUntil = event.time ?? 0;
    // What nobody takes in would pile up in the system.
    deps.keyPresses?.latest();
    if (keys.isOwnKey({ keycode: event.keycode, pressed: true })) {
      state.lastKeyAt = Date.now();
      probe.noteSelfEcho();
    } else press(movedKeys.down(event), onUserKeydown);
  };
  const onKeyup = (event: HookKeyDown) => {
    if (keys.isOwnKey({ keycode: event.keycode, pressed: false })) return;
    movedKeys.up(event);
    state.tabHeld = false;
    if (event.keycode === HOOK_KEYS.leftAlt) state.leftAltHeld = false;
    if (platform === 'darwin') deps.staleModifiers.onKeyUp(event);
  };
  const resetBufferForPointer = () => {
    state.lastMouseAt = Date.now();
    state.totalMousedowns += 1;
    clearBuffer(state);
    state.deadKey = null;
    state.claimTail = '';
    flight.noteCaretMoved();
    if (deps.offReminder?.isActive()) deps.offReminder.reset();
    try {
      suggestions?.onGlobalPointerDown();
    } catch {
      // A fault of the suggestions must not reach the hook.
    }
  };

  const x11Probe = createX11CaptureProbe({
    deps,
    state,
    uptimeSec: () => uptimeSec(state),
    sessionType: () => sessionType(deps.env),
    onCaptureDead: () => callbacks.x11CaptureDead(),
  });
  const macHook = createMacHookGate({
    ...deps,
    readTrust: deps.readMacTrust ?? (() => true),
    isTapRunning: () => state.nativeHookStarted,
    isEnabled: () => state.config.enabled,
    isStarted: () => state.started,
    start: () => lifecycle.start(),
    uptimeSec: () => uptimeSec(state),
    onRestartRequired: (reason) => callbacks.macHookRestartRequired(reason),
  });
  const lifecycle = createLifecycle({
    deps,
    state,
    index,
    held,
    x11Probe,
    macHook,
    setKeySets(next) {
      keySets = next;
      movedKeys.forget();
    },
    onKeydown,
    onKeyup,
    onMouseDown: resetBufferForPointer,
    rebuildIndex,
    rebuildIndexInSlices,
    followLibrary,
    armWatchdog: () => watchdog.arm(),
    warmUp: () => warmUp(),
    linuxInput: () => linuxInput,
    scheduleReadinessPush,
  });
  const watchdog = createWatchdog({
    deps,
    state,
    index,
    lifecycle,
    rebuildIndex,
    x11ProbeHits: x11Probe.hits,
    onKeyboardBlocked: () => callbacks.keyboardBlocked(),
    macHook,
    onMacSecureInput: (app) => callbacks.macSecureInput(app),
  });

  /** The first snippet must be as quick as the later ones: what loads on first use loads now. */
  const warmUp = () => {
    deps.foreground.captureForegroundWindow();
    deps.keys.isAvailable();
    // Where the hook hears nothing, nobody would take the presses in.
    if (!state.waylandEvdevMode) deps.keyPresses?.listen();
    deps.output.readUserClipboardText().catch(() => {});
  };

  const isActive = () => state.started && state.config.enabled;

  const acceptSuggestion = (id: Id, typedWord: string, insertedChar: string) => {
    if (!isActive() || state.pasteInFlight || !typedWord) return;
    const length = countGraphemes(typedWord);
    if (length > ACCEPTED_WORD_GRAPHEMES) {
      log.warn(`suggestion refused: the typed word has ${length} characters`);
      return;
    }
    const resource = cache.getResource(Number(id));
    if (!resource?.key || !holdsText(resource)) return;
    const row = snippetRow(resource);
    clearBuffer(state);
    schedule(
      {
        matchedString: typedWord,
        delimiter: insertedChar,
        entry: { ...matchEntry(row), key: triggerLiteral(row) },
        fromSuggestion: true,
      },
      'suggestion-accept',
    );
  };

  return {
    start: lifecycle.start,
    stop: lifecycle.stop,
    shutdown: lifecycle.shutdown,
    setConfig: lifecycle.setConfig,
    warning: lifecycle.warning,
    setWaylandEvdevMode: lifecycle.setWaylandEvdevMode,
    forceReinitialize: watchdog.forceReinitialize,
    readiness,
    ownTriggers,
    disable: () => lifecycle.setConfig({ ...state.config, enabled: false }),
    isEnabled: () => state.config.enabled,
    setSuppressed(on) {
      state.suppressed = on;
    },
    getStats: () => ({ matches: state.matches, misses: state.misses, suppressed: state.suppressedCount }),
    getDiagnostics: () =>
      readDiagnostics({ deps, state, index, ownTriggers, x11Probe, macHook, linuxInput: () => linuxInput }),

    ingestWaylandKey(event) {
      if (platform !== 'linux' || !state.started || !state.waylandEvdevMode) return;
      const key = fromHelperKey(event);
      if (key) press(key, onUserKeydown);
    },
    resetBufferForPointer,
    acceptSuggestion,
    getClaimPhraseTail: () => state.claimTail,
    isSuggestionSurfaceEnabled: () => isActive() && !leavesTriggers(state, deps),
    isPasting: () => isPasting(state),
    isComposing,

    forceWatchdogTick: watchdog.tick,
    noteSessionTransition: () => deps.staleModifiers.noteSessionTransition(),
    __testSimulateDeafHook: watchdog.simulateDeafHook,
    __testFeedKeydown: onUserKeydown,
    setOsCrossCheckEnabled(on) {
      state.osCrossCheckEnabled = on;
    },
    recordOsKeyboardActivity() {
      state.lastOsActivityAt = Date.now();
      state.sessionOsReports += 1;
      state.firstSessionOsReportAt ||= state.lastOsActivityAt;
    },
    setLinuxInputDiagnostics(summary) {
      linuxInput = summary;
    },
    setOnKeyboardBlocked(callback) {
      callbacks.keyboardBlocked = callback;
    },
    setOnElevatedBlock(callback) {
      callbacks.elevatedBlock = callback;
    },
    setOnMacSecureInput(callback) {
      callbacks.macSecureInput = callback;
    },
    setOnMacHookRestartRequired(callback) {
      callbacks.macHookRestartRequired = callback;
    },
    ensureNativeHookTrusted: macHook.ensureTrusted,
    getMacHookStatus: macHook.status,
    setOnX11CaptureDead(callback) {
      callbacks.x11CaptureDead = callback;
    },

    demo: createDemoControls({ demo, index, rebuildIndex, windowPasted: notices.windowPasted }),
  };
};
