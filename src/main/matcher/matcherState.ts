import type { ForegroundWindowRef } from '#main/ports/foregroundWindow.ts';
import type { TriggerMatch } from '#main/triggers/activationEngine.ts';
import type { ExpansionStyle } from '#shared/records.ts';
import type { MatcherKeyEvent } from './matcherKeyEvent.ts';

/** What a Compose sequence typed isn't known: a letter that no trigger has stands for it. */
export const COMPOSED_LETTER = '\ua015';

export interface InlineMatcherConfig {
  enabled: boolean;
  expansionStyle: ExpansionStyle;
  expandOnPunctuation: boolean;
}

/** The one record that the matcher's parts share. All times are in milliseconds, 0 when there is none. */
export interface MatcherState {
  config: InlineMatcherConfig;
  started: boolean;
  nativeHookStarted: boolean;
  /** Keys come from the native helper and not from the hook. */
  waylandEvdevMode: boolean;
  /** At the pages' request nothing fires while one of the program's own windows has the focus. */
  suppressed: boolean;

  /** What was typed since the caret last moved: its last 128 UTF-16 units. */
  buffer: string;
  /** The window in which `buffer` was typed. */
  typedIn: ForegroundWindowRef | null;
  /** The word being typed is glued to punctuation. */
  afterPunctuation: boolean;
  /** Recent text across words, for the suggestions. */
  claimTail: string;
  /** A match that waits because a longer trigger could still follow. */
  held: { match: TriggerMatch; buffer: string } | null;
  /** A match was held since the buffer was last empty. */
  holdArmed: boolean;
  deadKey: { accent: string | null; fromHelper: boolean } | null;
  /** How many keys of a Compose sequence are still to come. */
  composing: number;
  ctrlMayBeAltGr: boolean;
  popupConsumed: boolean;
  leftAltHeld: boolean;
  tabHeld: boolean;
  soundAwakeAt: number;

  /** A firing is scheduled or runs; the user's keys wait in the queue meanwhile. */
  pasteInFlight: boolean;
  /** Until this time the application may still ask for what it pastes. */
  pasteSettledAt: number;
  suppressionUntil: number;
  queuedKeys: MatcherKeyEvent[];
  /** The caret moved while keys were queued: what they typed can't be followed. */
  queueBroken: boolean;

  matches: number;
  misses: number;
  suppressedCount: number;

  firstStartedAt: number;
  hookSessionStartedAt: number;
  sessionKeydowns: number;
  totalKeydowns: number;
  totalMousedowns: number;
  lastKeyAt: number;
  /** When the hook's latest event came, the program's own keys included; on the system's clock. */
  heardUntil: number;
  lastMouseAt: number;
  usFallbackFirstUsedAt: number;

  osCrossCheckEnabled: boolean;
  lastOsActivityAt: number;
  sessionOsReports: number;
  firstSessionOsReportAt: number;
  suspectTicks: number;
}

export const newMatcherState = (): MatcherState => ({
  config: { enabled: false, expansionStyle: 'instant', expandOnPunctuation: false },
  started: false,
  nativeHookStarted: false,
  waylandEvdevMode: false,
  suppressed: false,
  buffer: '',
  typedIn: null,
  afterPunctuation: false,
  claimTail: '',
  held: null,
  holdArmed: false,
  deadKey: null,
  composing: 0,
  ctrlMayBeAltGr: false,
  popupConsumed: false,
  leftAltHeld: false,
  tabHeld: false,
  soundAwakeAt: 0,
  pasteInFlight: false,
  pasteSettledAt: 0,
  suppressionUntil: 0,
  queuedKeys: [],
  queueBroken: false,
  matches: 0,
  misses: 0,
  suppressedCount: 0,
  firstStartedAt: 0,
  hookSessionStartedAt: 0,
  sessionKeydowns: 0,
  totalKeydowns: 0,
  totalMousedowns: 0,
  lastKeyAt: 0,
  heardUntil: 0,
  lastMouseAt: 0,
  usFallbackFirstUsedAt: 0,
  osCrossCheckEnabled: false,
  lastOsActivityAt: 0,
  sessionOsReports: 0,
  firstSessionOsReportAt: 0,
  suspectTicks: 0,
});

export const clearBuffer = (state: MatcherState) => {
  state.buffer = '';
  state.afterPunctuation = false;
};

/** Whether the application has yet to get what it pastes. */
export const isPasting = (state: MatcherState): boolean =>
  state.pasteInFlight || performance.now() < state.pasteSettledAt;
