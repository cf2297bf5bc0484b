import { broadcast } from '#main/pages.ts';
import { areDifferentWindows } from '#main/ports/foregroundWindow.ts';
import type { ActivationEngine } from '#main/triggers/activationEngine.ts';
import { isWhiteSpace, SOFT_DELIMITERS } from '#main/triggers/delimiters.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { ExpansionPunctuation } from '#shared/records.ts';
import { dropLastGrapheme } from '#shared/text.ts';
import { isTypedWithAltGr } from './altGr.ts';
import { type Firing, type FiringPath, firingOf } from './firing.ts';
import type { Flight } from './flight.ts';
import type { HeldMatch } from './heldMatch.ts';
import { HOOK_KEYS, type KeySets } from './keySets.ts';
import { leavesTriggers } from './leavesTriggers.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import type { DecodeKey } from './matcherKeyEvent.ts';
import { EVDEV, type MatcherKeyEvent, NEUTRAL_HELPER_KEYS } from './matcherKeyEvent.ts';
import { COMPOSED_LETTER, clearBuffer, type MatcherState } from './matcherState.ts';

const BUFFER_UNITS = 128;
const CLAIM_TAIL_UNITS = 256;
const COMPOSE_SEQUENCE = 2;
/** The dashboard lets its sound go to sleep soon after this. */
const KEEP_SOUND_AWAKE_MS = 4000;

type PopupKey = 'tab' | 'esc' | 'up' | 'down';
const POPUP_KEYS = new Map<number | undefined, PopupKey>([
  [EVDEV.tab, 'tab'],
  [EVDEV.escape, 'esc'],
  [EVDEV.up, 'up'],
  [EVDEV.down, 'down'],
]);

interface TypedTextParts {
  deps: MatcherDeps;
  state: MatcherState;
  keySets(): KeySets;
  engine: ActivationEngine;
  index: TriggerIndex;
  held: HeldMatch;
  flight: Flight;
  decodeKey: DecodeKey;
  schedule(firing: Firing, path: FiringPath): void;
  /** The tutorial waits for its trigger typed without the prefix. */
  watchBareWord(): void;
  isDemoLiteral(literal: string): boolean;
}

/** Answers what takes each key into the typed text, and fires the triggers that it completes. */
export const createProcessKey = (parts: TypedTextParts): ((event: MatcherKeyEvent) => void) => {
  const { deps, state, keySets, engine, index, held, flight, decodeKey, schedule } = parts;
  const { platform, layout, suggestions, foreground } = deps;

  /** What stands before the caret isn't known any more. */
  const forgetAll = () => {
    clearBuffer(state);
    state.deadKey = null;
    state.composing = 0;
    state.claimTail = '';
  };
  const noteClaimed = (text: string) => {
    state.claimTail = (state.claimTail + text).slice(-CLAIM_TAIL_UNITS);
  };
  /** The caret leaves the word. */
  const endWord = () => {
    clearBuffer(state);
    state.claimTail = '';
  };
  const dropLastCharacter = () => {
    if (state.buffer) state.buffer = dropLastGrapheme(state.buffer);
    else state.afterPunctuation = false;
    state.claimTail = dropLastGrapheme(state.claimTail);
  };

  const popupTakes = (key: PopupKey) => {
    try {
      return suggestions?.handleWaylandPopupKey(key) ?? false;
    } catch {
      return false;
    }
  };
  /** The desktop hands these to the popup: the application hears nothing of them, and the caret stays. */
  const popupClaims = (event: MatcherKeyEvent) => {
    if (!suggestions || event.__waylandKind !== undefined || !isPlain(event)) return false;
    const key = keySets().popupKeys.get(event.keycode);
    try {
      return key !== undefined && suggestions.popupClaimsKey(key);
    } catch {
      return false;
    }
  };

  /** Enter, Tab and their like end the word, and may complete a trigger. */
  const flushOnHardKey = (inserts: boolean) => {
    held.drop();
    if (state.holdArmed) return;
    const instant = engine.onInstant(state.buffer);
    if (instant?.extendable && !parts.isDemoLiteral(instant.matchedString)) return;
    const match = instant ?? (inserts ? engine.onDelimiter(state.buffer) : null);
    if (match) schedule(firingOf(match, inserts ? '\n' : ''), 'hard-reset');
  };

  /** A key of the native helper that types nothing. */
  const onHelperControlKey = (event: MatcherKeyEvent) => {
    state.deadKey = null;
    const { __waylandKind: kind, __waylandEvdev: code, altKey } = event;
    if (kind === 'reset') {
      forgetAll();
      return;
    }
    if (kind === 'backspace') {
      if (altKey) clearBuffer(state);
      else dropLastCharacter();
      return;
    }
    const popupKey = isPlain(event) ? POPUP_KEYS.get(code) : undefined;
    if (state.waylandEvdevMode && popupKey && popupTakes(popupKey)) {
      if (popupKey === 'up' || popupKey === 'down') {
        held.drop();
        state.popupConsumed = true;
      } else forgetAll();
      return;
    }
    if (state.config.expansionStyle === 'instant') flushOnHardKey(kind === 'hardreset-insert');
    endWord();
  };

  const onHardKey = (event: MatcherKeyEvent) => {
    const keys = keySets();
    state.deadKey = null;
    if (state.config.expansionStyle === 'instant' && !event.ctrlKey && !event.altKey && !event.metaKey) {
      flushOnHardKey(keys.delimiterInsertKeys.has(event.keycode));
    }
    endWord();
  };

  const onDeadKey = (event: MatcherKeyEvent) => {
    held.drop();
    if (state.deadKey) forgetAll();
    const fromHelper = event.__waylandKind !== undefined;
    let accent = event.__waylandDeadMark || null;
    if (!fromHelper) {
      try {
        accent = layout.consumeLastDeadKeyChar();
      } catch {
        accent = null;
      }
    }
    state.deadKey = { accent, fromHelper };
  };

  const onUndecodableKey = (event: MatcherKeyEvent, altGr: boolean) => {
    const keys = keySets();
    const { keycode, ctrlKey, altKey, metaKey, __waylandEvdev: code = 0 } = event;
    const neutral = keys.neutralKeys.has(keycode) || NEUTRAL_HELPER_KEYS.has(code);
    if (!neutral || ctrlKey || altKey || metaKey || altGr) held.drop();
    if (keycode === 0 || keys.resetKeys.has(keycode) || keys.editResetKeys.has(keycode)) forgetAll();
  };

  /** Answers what the character and a dead key before it put into the text; null when that can't be told. */
  const compose = (char: string): string | null => {
    const dead = state.deadKey;
    if (!dead) return char;
    state.deadKey = null;
    const outcome = deps.resolveDeadKeyOutcome(dead.accent, char, {
      spaceAfterUnknownDeadIsAccent: platform !== 'darwin',
      nonComposingIsUnknown: dead.fromHelper,
      asciiQuoteDeadKeys: platform === 'win32',
      spaceMakesQuotes: platform === 'linux',
    });
    return outcome.kind === 'append' ? outcome.text : null;
  };

  const firesOnPunctuation = (char: string) => {
    const { expansionStyle, expandOnPunctuation } = state.config;
    if (expansionStyle !== 'delimiter' || !expandOnPunctuation || (char !== ',' && char !== '.'))
      return false;
    if (!state.buffer || index.standsInsideTrigger(state.buffer + char)) return false;
    const match = engine.onDelimiter(state.buffer);
    if (!match) return false;
    clearBuffer(state);
    schedule(firingOf(match, char, { punctuation: char as ExpansionPunctuation }), 'punctuation');
    noteClaimed(char);
    return true;
  };

  const onDelimiterInDelimiterStyle = (char: string) => {
    if (char !== ' ') return;
    const match = engine.onDelimiter(state.buffer);
    if (match) {
      schedule(firingOf(match, char), 'delimiter');
      return;
    }
    parts.watchBareWord();
    state.misses += 1;
  };

  const onDelimiterInInstantStyle = (char: string) => {
    const waiting = held.current();
    held.drop();
    if (waiting) {
      schedule(firingOf(waiting, char, { trailing: char }), 'instant');
      return;
    }
    const match = engine.onDelimiter(state.buffer);
    if (match) schedule(firingOf(match, char), 'word-on-delimiter');
  };

  const onDelimiter = (char: string) => {
    const glued = !isWhiteSpace(char);
    if (state.config.expansionStyle === 'instant') onDelimiterInInstantStyle(char);
    else onDelimiterInDelimiterStyle(char);
    clearBuffer(state);
    state.afterPunctuation = glued;
    noteClaimed(char);
  };

  /** Some windows take the keyboard by themselves: what was typed before stands elsewhere. */
  const followWindow = () => {
    if (state.buffer) {
      if (foreground.foregroundIsExactWindow(state.typedIn) !== false) return;
      clearBuffer(state);
    }
    const typedIn = foreground.captureForegroundWindow();
    if (areDifferentWindows(state.typedIn, typedIn)) state.claimTail = '';
    state.typedIn = typedIn;
  };

  const onCharacter = (char: string) => {
    const waiting = held.current();
    if (!waiting) held.drop();
    followWindow();
    state.buffer = (state.buffer + char).slice(-BUFFER_UNITS);
    noteClaimed(char);
    if (state.buffer.length === 1 || !/[\p{L}\p{N}]/u.test(char)) deps.output.foresee?.();

    const match = engine.onInstant(state.buffer);
    if (match) {
      held.drop();
      if (match.extendable && !parts.isDemoLiteral(match.matchedString)) {
        held.hold(match);
        return;
      }
      clearBuffer(state);
      schedule(firingOf(match), 'instant');
      return;
    }
    if (waiting) {
      held.drop();
      if (!engine.canExtend(waiting.matchedString + char)) {
        state.buffer = char;
        state.afterPunctuation = false;
        schedule(firingOf(waiting, char, { trailing: char }), 'instant');
        return;
      }
    }
    if (state.config.expansionStyle === 'instant') parts.watchBareWord();
  };

  const onText = (text: string) => {
    if (firesOnPunctuation(text)) return;
    if (SOFT_DELIMITERS.has(text) && !index.delimitersInTriggers.has(text)) onDelimiter(text);
    else onCharacter(text);
  };

  const keepSoundAwake = () => {
    const now = Date.now();
    if (now - state.soundAwakeAt < KEEP_SOUND_AWAKE_MS) return;
    state.soundAwakeAt = now;
    broadcast('expandSoundKeepAwake');
  };

  /** Windows reports AltGr as the left Ctrl followed by the right Alt: Ctrl alone is no command yet. */
  const isFirstHalfOfAltGr = ({ keycode, ctrlKey, altKey, metaKey }: MatcherKeyEvent) => {
    if (keycode !== HOOK_KEYS.leftCtrl || !ctrlKey || altKey || metaKey) return false;
    try {
      return layout.hasAltGrLayer();
    } catch {
      return false;
    }
  };

  /** Answers whether the character went into a Compose sequence. */
  const composes = () => {
    if (state.composing === 0) return false;
    state.composing -= 1;
    if (state.composing === 0) onCharacter(COMPOSED_LETTER);
    return true;
  };

  return (event) => {
    if (!state.buffer) {
      held.drop();
      state.holdArmed = false;
    }
    if (!state.config.enabled) return;
    if (leavesTriggers(state, deps)) return;
    if (popupClaims(event)) {
      held.drop();
      state.popupConsumed = true;
      return;
    }
    if (state.pasteInFlight) {
      flight.queue(event);
      return;
    }
    if (Date.now() < state.suppressionUntil) {
      state.suppressedCount += 1;
      return;
    }

    if (layout.isComposeKey(event.keycode)) {
      held.drop();
      state.composing = COMPOSE_SEQUENCE;
      return;
    }
    const altGr = isTypedWithAltGr(event, platform, state.leftAltHeld);
    const { keycode, ctrlKey, altKey, metaKey, __waylandKind: helperKind } = event;
    const windowsHook = platform === 'win32' && helperKind === undefined;
    if (windowsHook && isFirstHalfOfAltGr(event)) {
      state.ctrlMayBeAltGr = true;
      held.drop();
      return;
    }
    if (state.ctrlMayBeAltGr) {
      state.ctrlMayBeAltGr = false;
      if (!altGr || keycode !== HOOK_KEYS.rightAlt) forgetAll();
    }
    if (!altGr && (ctrlKey || altKey || metaKey)) {
      // A command may have changed the text, or the window.
      forgetAll();
      return;
    }
    if (helperKind !== undefined && helperKind !== 'printable') {
      onHelperControlKey(event);
      return;
    }
    if (keycode === HOOK_KEYS.backspace) {
      state.deadKey = null;
      state.composing = 0;
      if (altKey) forgetAll();
      else dropLastCharacter();
      return;
    }
    const keys = keySets();
    if (keys.hardResetKeys.has(keycode)) {
      onHardKey(event);
      return;
    }
    if (keycode === HOOK_KEYS.capsLock) {
      layout.noteCapsLockKeydown();
      return;
    }

    let char = decodeKey(event);
    if (char === null && !(windowsHook && altGr)) char = keys.numpadCharKeys.get(keycode) ?? null;
    if (char === null) {
      // A command after all, or a character that the layout doesn't tell of.
      if (helperKind === undefined && altGr && !keys.modifierKeys.has(keycode)) forgetAll();
      else onUndecodableKey(event, altGr);
      return;
    }
    if (char === '') {
      onDeadKey(event);
      return;
    }
    keepSoundAwake();
    if (composes()) return;
    const text = compose(/[\u00a0\u202f]/.test(char) ? ' ' : char);
    if (text === null) forgetAll();
    else onText(text);
  };
};

const isPlain = ({ shiftKey, ctrlKey, altKey, metaKey }: MatcherKeyEvent) =>
  !shiftKey && !ctrlKey && !altKey && !metaKey;
