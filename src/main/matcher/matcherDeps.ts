import type { LibraryNews } from '#main/cache/library.ts';
import type { ExpandOptions, ExpandResult } from '#main/output/snippetExpander.ts';
import type { WaylandInject } from '#main/output/waylandInject.ts';
import type { ForegroundWindow, ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { InputMethod } from '#main/ports/inputMethod.ts';
import type { HookKeyDown, LoadedHook } from '#main/ports/keyboardHook.ts';
import type { KeyPresses } from '#main/ports/keyPresses.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import type { KeyName } from '#main/ports/keys.ts';
import type { Steps } from '#main/triggers/slices.ts';
import type {
  Id,
  InputLanguageCategory,
  KeyComboAdvice,
  OffReminderSettings,
  PickerWindowRequest,
  ReplacementWindowRequest,
  Resource,
  StarterPrefixAdvice,
} from '#shared/records.ts';
import type { MacSecureInput } from '../ports/mac/macSecureInput.ts';
import type { OffReminderKey } from './offReminderKey.ts';

/** The active keyboard layout: what a key types, and what the user can type at all. */
export interface MatcherLayout {
  isAvailable(): boolean;
  refreshOnKeystroke(): void;
  refreshNow(): void;
  /** Empty for a dead key, null when the key types nothing. */
  decode(keycode: number, shift: boolean, ctrl: boolean, alt: boolean, meta: boolean): string | null;
  consumeLastDeadKeyChar(): string | null;
  hasAltGrLayer(): boolean;
  isComposeKey(keycode: number): boolean;
  /** The hook code of the key whose place this one has taken, such as Escape for Caps Lock; else its own. */
  actsAs(keycode: number): number;
  noteCapsLockKeydown(): void;
  startWatching(): void;
  stopWatching(): void;
  getCurrentLayoutId(): string;

  getActiveInputLanguageCategory(): InputLanguageCategory | null;
  getActiveCjkLanguage(): 'zh' | 'ja' | 'ko' | null;
  /** The active input method types plain Latin letters now instead of composing; null when it can't be told. */
  activeImeIsAlphanumeric(): boolean | null;
  isCurrentKeyboardLatin(): boolean | null;
  getActiveKeyboardLayoutLabel(): string | null;

  canTypeChar(char: string, baseLayerOnly?: boolean): boolean | null;
  canTypeWordOnAnyLayout(word: string): boolean | null;
  sampleBaseLetters(): string | null;
  keyComboForChar(char: string): Omit<KeyComboAdvice, 'symbol'> | null;
  getStarterPrefixHealAdvice(prefixes: string[] | null): StarterPrefixAdvice;
  getPrefixToTeach(prefixes: string[] | null): string | null;

  x11PasteChordGuardAvailable(): boolean;
  x11PrintableKeyDown(): boolean | null;
}

export type DeadKeyOutcome = { kind: 'append'; text: string } | { kind: 'reset' };

export interface DeadKeyOptions {
  spaceAfterUnknownDeadIsAccent?: boolean;
  nonComposingIsUnknown?: boolean;
  asciiQuoteDeadKeys?: boolean;
  spaceMakesQuotes?: boolean;
}

/** Mends events in which the hook still reports a modifier that the user has let go. */
export interface StaleModifiers {
  onKeyDown<E extends HookKeyDown>(event: E): E;
  onKeyUp(event: HookKeyDown): void;
  noteSessionTransition(): void;
}

/** The snippets that can fire. */
export interface MatcherCache {
  getAllResources(): Resource[];
  getResource(id: number): Resource | null;
  /** The same in short steps, for a library so large that a key would have to wait. */
  resourceSteps?(): Steps<Resource[]>;
  /** The triggers of the user's own snippets, without their texts. */
  triggerKeySteps?(): Steps<Pick<Resource, 'id' | 'key' | 'prefix'>[]>;
  hasAny(): boolean;
  usageCounts(): ReadonlyMap<number, number>;
  touchUsage(id: Id): void;
  getCurrentUserId(): Id | null;
}

export interface CacheEvents {
  /** Without news anything may have changed. */
  on(event: 'cache-changed', listener: (news?: LibraryNews) => void): unknown;
  off(event: 'cache-changed', listener: (news?: LibraryNews) => void): unknown;
}

/** The suggestion popup hears every key, and may take some of them. */
export interface SuggestionHooks {
  /** With `changes` the rows differ only in these from the ones before; null stands for a snippet that is gone. */
  rebuildSuggestionIndex(
    rows: Resource[],
    usage: ReadonlyMap<number, number> | undefined,
    changes?: ReadonlyMap<number, Resource | null>,
  ): void;
  onKeyProcessed(word: string, reset: boolean, claimTail: string, hard: boolean): void;
  onHardKey(key: 'enter' | 'escape'): void;
  onGlobalPointerDown(): void;
  setWaylandPopupMode(on: boolean): void;
  handleWaylandPopupKey(key: 'tab' | 'esc' | 'up' | 'down'): boolean;
  /** Whether this press goes to the popup and not to the application in front. */
  popupClaimsKey(key: 'tab' | 'esc' | 'up' | 'down'): boolean;
}

/** Hears the keys while expansion is off. */
export interface OffReminderHooks {
  isActive(): boolean;
  /** The hotkey that the reminder waits for, if any. */
  hotkey(): OffReminderSettings['hotkey'];
  feed(key: OffReminderKey): void;
  reset(): void;
  /** Expansion is on, or the matcher stops altogether. */
  endListening(): void;
  /** Expansion was switched off: the reminder decides whether it listens from now on. */
  considerListening(): void;
}

/** Reads the focused text field; null when it can't. */
export interface TextBeforeCaret {
  readLinuxTextBeforeCaret(characters: number): Promise<string | null>;
  /** Its helper processes would slow a paste down: none starts until the promise settles. */
  holdGdbusSpawns(until: Promise<unknown>): void;
}

export interface InjectionDiagnosis {
  cause?: string;
  messageKey?: string;
  action?: string;
}

/** How snippets reach the application in front. */
export interface MatcherOutput {
  expandResourceValue(value: string, options: ExpandOptions): Promise<ExpandResult>;
  /** Whether what the user typed on may stand in front of the last paste. */
  wasOvertaken?(): boolean;
  losesQuickKeys?(): boolean;
  /** The first character of a trigger may have been typed. */
  foresee?(): void;
  /** Waits, for a moment at most, until the user holds no key that would change the program's own. */
  waitPasteModifiersClear(): Promise<unknown>;
  /** The clipboard as the user knows it, also while a snippet lies on it. */
  readUserClipboardText(): Promise<string>;
  /** The keys that delete so many typed characters. It asks for the application in front: never while keys are pressed. */
  takeBack(characters: number): readonly (readonly KeyName[])[];
  /**
   * Presses keys while the target is in front. What the user types behind them arrives once `isOver`, where the
   * keyboard is by then.
   */
  pressThenHold(target: ForegroundWindowRef | null, press: () => void, isOver: () => boolean): boolean;
  /** Holds the user's keys from now on, as `pressThenHold` does. */
  holdKeysUntil(isOver: () => boolean): void;
  /** Right after keys: whether the target has read them by now. */
  patienceWith(target: ForegroundWindowRef | null): () => boolean;
  waylandInject: Pick<WaylandInject, 'isActive' | 'backspaceTracked'>;
}

/** What the matcher stands on; in tests each of them is a recorded fake. */
export interface MatcherDeps {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  loadHook(): LoadedHook;
  keys: KeySender;
  /** Absent where only the hook tells of keys. */
  keyPresses?: KeyPresses;
  /** Another program has the keyboard to itself, such as a screen locker. */
  isKeyboardGrabbed?(): boolean;
  /** The window in front shows a desktop of its own, with another clipboard. */
  holdsOwnDesktop?(): boolean;
  layout: MatcherLayout;
  /** Linux: what composes Chinese, Japanese or Korean there. */
  inputMethod?: InputMethod;
  resolveDeadKeyOutcome(accent: string | null, char: string, options: DeadKeyOptions): DeadKeyOutcome;
  staleModifiers: StaleModifiers;
  cache: MatcherCache;
  cacheEvents: CacheEvents;
  foreground: Pick<ForegroundWindow, 'captureForegroundWindow' | 'foregroundIsExactWindow' | 'whileInFront'>;
  ourWindowHasRealFocus(): boolean;
  /** Of the windows that only look for snippets: what is typed there is no trigger, even before their page says so. */
  isSnippetSearchInFront?(): boolean;
  /** Since the user last touched keyboard or mouse; -1 when it can't be told. */
  systemIdleSec(): number;
  report(event: string, properties?: Record<string, unknown>): void;
  output: MatcherOutput;
  /** On X11 the shell gets every key, the program's own too, until the user lets go of a global shortcut. */
  keepsGrabbedKeyboard?: boolean;
  /** Right before a trigger that stands there gives way to one of the two windows below. */
  windowComes?: (typedIn: ForegroundWindowRef | null) => void;
  /** Where there is no such window, a trigger that needs it does nothing. */
  openPicker?: (request: PickerWindowRequest) => void | Promise<void>;
  openReplacement?: (request: ReplacementWindowRequest) => void | Promise<void>;
  textBeforeCaret?: TextBeforeCaret;
  /** The onboarding guide waits for the user's first expansion. */
  reportGuideExpansion?: (id: number, mode: 'inline', demo: boolean) => void;
  diagnoseInjectionBlock?: () => InjectionDiagnosis | null;
  /** macOS: whether the program may hear keys; null when it can't be told. */
  readMacTrust?: () => boolean | null;
  macSecureInput?: MacSecureInput;
  suggestions?: SuggestionHooks;
  offReminder?: OffReminderHooks;
}
