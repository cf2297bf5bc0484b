import { logger } from '#main/log.ts';
import { errorMessage } from '#shared/plainError.ts';
import { isTypedWithAltGr } from './altGr.ts';
import { keyEventMatchesChord } from './keyEventMatchesChord.ts';
import { HOOK_KEYS, type KeySets } from './keySets.ts';
import { leavesTriggers } from './leavesTriggers.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import type { DecodeKey } from './matcherKeyEvent.ts';
import { EVDEV, type MatcherKeyEvent } from './matcherKeyEvent.ts';
import { clearBuffer, type MatcherState } from './matcherState.ts';
import { offReminderKey } from './offReminderKey.ts';

const log = logger('inlineMatcher');

interface KeydownParts {
  deps: MatcherDeps;
  state: MatcherState;
  keySets(): KeySets;
  decodeKey: DecodeKey;
  processKey(event: MatcherKeyEvent): void;
}

/** Hands each key that the user presses to the typed text and to everybody who listens; it never throws. */
export const createOnKeydown = (parts: KeydownParts): ((event: MatcherKeyEvent) => void) => {
  const { deps, state, keySets, decodeKey, processKey } = parts;
  const { platform, suggestions, offReminder } = deps;

  const feedOffReminder = (event: MatcherKeyEvent) => {
    if (!offReminder) return;
    if (deps.ourWindowHasRealFocus()) {
      offReminder.reset();
      return;
    }
    const hotkey = offReminder.hotkey();
    const context = { platform, keySets: keySets(), decodeKey };
    const altGr = isTypedWithAltGr(event, platform, state.leftAltHeld);
    const isHotkey = hotkey !== null && keyEventMatchesChord(event, hotkey, context);
    offReminder.feed(offReminderKey(event, { ...context, altGr, isHotkey }));
  };

  const tellSuggestions = (event: MatcherKeyEvent) => {
    if (!suggestions) return;
    const consumed = state.popupConsumed;
    state.popupConsumed = false;
    const keys = keySets();
    const { keycode, __waylandKind: kind, __waylandEvdev: code } = event;
    const hard =
      !consumed &&
      (keys.hardResetKeys.has(keycode) ||
        keys.resetKeys.has(keycode) ||
        (kind !== undefined && kind !== 'printable' && kind !== 'backspace'));
    if (keys.enterKeys.has(keycode) || (kind === 'hardreset-insert' && code === EVDEV.enter)) {
      suggestions.onHardKey('enter');
    } else if (keys.escapeKeys.has(keycode) || (kind === 'hardreset' && code === EVDEV.escape)) {
      suggestions.onHardKey('escape');
    }
    const reset = state.pasteInFlight || leavesTriggers(state, deps);
    suggestions.onKeyProcessed(state.buffer, reset, state.claimTail, hard);
  };

  const noteHeldKeys = ({ keycode, altKey }: MatcherKeyEvent) => {
    if (keycode === HOOK_KEYS.leftAlt) state.leftAltHeld = true;
    else if (!altKey) state.leftAltHeld = false;
    state.tabHeld = keycode === HOOK_KEYS.tab;
  };

  const told = new Set<string>();
  /** What goes wrong beside the matching must not cost the user a key; it is told once, not at each of them. */
  const guarded = (run: (event: MatcherKeyEvent) => void, event: MatcherKeyEvent) => {
    try {
      run(event);
    } catch (error) {
      const message = errorMessage(error);
      if (told.has(message)) return;
      told.add(message);
      log.warn('beside the matching:', message);
    }
  };

  return (event) => {
    state.lastKeyAt = Date.now();
    state.totalKeydowns += 1;
    state.sessionKeydowns += 1;
    state.suspectTicks = 0;
    if (platform === 'linux') noteHeldKeys(event);
    if (offReminder?.isActive()) {
      guarded(feedOffReminder, event);
      return;
    }
    try {
      const heal = platform !== 'linux' && !state.pasteInFlight;
      processKey(heal ? deps.staleModifiers.onKeyDown(event) : event);
    } catch (error) {
      log.error('onKeydown threw — swallowed to keep the native hook alive:', error);
      clearBuffer(state);
    }
    guarded(tellSuggestions, event);
  };
};
