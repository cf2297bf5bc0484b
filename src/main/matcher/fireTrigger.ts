import { logger } from '#main/log.ts';
import { PASTE_MARKER } from '#main/output/clipboardSnapshot.ts';
import { TypedOnError, WindowChangedError } from '#main/output/strokeErrors.ts';
import type { TriggerIndex } from '#main/triggers/triggerIndex.ts';
import type { MatchEntry } from '#main/triggers/triggerPattern.ts';
import { isInlineSteerableCategory } from '#shared/activationModes.ts';
import type { InputLanguageCategory, PickedRow } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { fillInFields } from '#shared/snippet/fillInFields.ts';
import { countBackspaces } from '#shared/text.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Firing } from './firing.ts';
import type { FiringNotices } from './firingNotices.ts';
import type { Flight } from './flight.ts';
import type { InjectionProbe } from './injectionProbe.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import { clearBuffer, type MatcherState } from './matcherState.ts';
import type { TriggerRemoval, TypedTrigger } from './triggerRemoval.ts';

const log = logger('inlineMatcher');

/** A busy system tells of keys later than they arrive: of the program's own, and of the user's. */
const ECHO_WITHIN_MS = 300;
const HEARD_WITHIN_MS = 200;
const TAB_UP_WITHIN_MS = 500;

interface FireTriggerParts {
  deps: MatcherDeps;
  state: MatcherState;
  index: TriggerIndex;
  flight: Flight;
  probe: InjectionProbe;
  removal: TriggerRemoval;
  notices: FiringNotices;
  isComposing(typed: string): boolean | Promise<boolean>;
  reportInlineFailure(reason: string): void;
}

/** What one firing has worked out before it touches anything. */
interface Plan {
  firing: Firing;
  literal: string;
  category: InputLanguageCategory | null;
  /** The snippets behind the trigger, which may be several. */
  snippets: [MatchEntry, ...MatchEntry[]];
  /** The snippet's fields, which the user fills in first. */
  fields: string[];
  /** Typed after the trigger: deleted with it and typed again after the snippet. */
  trailing: string;
  /** The part of `trailing` that came after the match. */
  since: string;
  trigger: TypedTrigger;
}

/** Puts the snippet in place of the typed trigger. Never throws for expected failures. */
export const createFireTrigger = (parts: FireTriggerParts) => {
  const { deps, state, index, flight, probe, removal, notices, reportInlineFailure } = parts;
  const { platform, env, layout, output, foreground, cache, textBeforeCaret, keyPresses } = deps;

  /** The helper's keys come by another way, and on another clock. */
  const hasUnheardKeys = () => !state.waylandEvdevMode && (keyPresses?.latest() ?? 0) > state.heardUntil;

  const find = ({ matchedString, entry, fromSuggestion }: Firing) => {
    const found = fromSuggestion && entry ? null : index.lookUp(matchedString);
    if (found) return found;
    return entry ? { literal: matchedString, entries: [entry] } : null;
  };

  const planOf = (firing: Firing): Plan | null => {
    const category = layout.getActiveInputLanguageCategory();
    if (!isInlineSteerableCategory(category)) {
      log.info(
        `fire skipped: active keyboard category "${category}" is Hotkey-steered (inline not supported)`,
      );
      return null;
    }
    const found = find(firing);
    const demo = found?.entries.find(({ id }) => id === DEMO_ID);
    const [first, ...others] = demo ? [demo] : (found?.entries ?? []);
    if (!found || !first) {
      state.misses += 1;
      return null;
    }
    const snippets: Plan['snippets'] = [first, ...others];
    const fields = others.length > 0 ? [] : fillInFields(first.value);
    const opener = snippets.length > 1 ? deps.openPicker : deps.openReplacement;
    const opensWindow = snippets.length > 1 || fields.length > 0;
    if (opensWindow && !opener) {
      log.info(`fire skipped: no window for count=${snippets.length} fields=${fields.length}`);
      return null;
    }
    if (foreground.foregroundIsExactWindow(state.typedIn) === false) {
      log.info('fire skipped: the trigger stands in another window');
      return null;
    }
    // The keys that took a suggestion are grabbed by the program itself.
    if (!firing.fromSuggestion && deps.isKeyboardGrabbed?.()) {
      log.info('fire skipped: another program has the keyboard to itself');
      return null;
    }
    if (deps.holdsOwnDesktop?.()) {
      log.info('fire skipped: the window holds a desktop of its own');
      return null;
    }
    const since = flight.typedSince();
    if (since === null || (since && opensWindow)) {
      log.info('fire skipped: the caret has left the trigger');
      return null;
    }
    const typed = firing.matchedString + firing.delimiter + since;
    return {
      firing,
      literal: found.literal,
      category,
      snippets,
      fields,
      trailing: (firing.trailing ?? '') + since,
      since,
      trigger: {
        typed,
        characters: countBackspaces(typed),
        window: state.typedIn ?? foreground.captureForegroundWindow(),
      },
    };
  };

  const userClipboard = async () => {
    try {
      const text = await output.readUserClipboardText();
      return text.includes(PASTE_MARKER) ? '' : text;
    } catch (error) {
      log.warn('clipboard read failed (using empty):', error);
      return '';
    }
  };

  const openWindow = async ({ firing, literal, snippets, fields, trigger }: Plan) => {
    const keyLength = firing.matchedString.length;
    const name = firing.entry?.key ?? literal;
    const expansionPunctuation = firing.punctuation ?? null;
    // Who typed no trigger may not have meant a snippet.
    const typedWord = firing.fromSuggestion ? { typedWord: trigger.typed } : {};
    const resources: PickedRow[] = snippets.map((entry) => ({ ...entry, key: name }));
    if (snippets.length > 1) {
      log.info(`multi-match keyLength=${keyLength} count=${snippets.length} → picker`);
      const oldClipboard = await userClipboard();
      await deps.openPicker?.({
        ...typedWord,
        resources,
        oldClipboard,
        triggerAlreadyRemoved: true,
        expansionPunctuation,
      });
      return;
    }
    log.info(`placeholders keyLength=${keyLength} id=${snippets[0].id} count=${fields.length}`);
    await deps.openReplacement?.({
      ...typedWord,
      foundDynamicVariables: fields,
      resource: resources[0] ?? {},
      oldClipboard: await userClipboard(),
      fromInlineTyping: true,
      expansionPunctuation,
    });
  };

  /** What the user types once the trigger is gone goes to the window. */
  const replaceByWindow = async (plan: Plan) => {
    let isOpening = true;
    await waitUntil(() => !hasUnheardKeys(), 1, HEARD_WITHIN_MS);
    deps.windowComes?.(plan.trigger.window);
    const hasTyped = flight.typedSince() !== '';
    const known = flight.keysSince();
    const beforeWindow = {
      isLast: () => !hasTyped && flight.keysSince() === known && !hasUnheardKeys(),
      isOpening: () => isOpening,
    };
    try {
      await removal.clearTypedTrigger({ ...plan.trigger, beforeWindow }, false);
      notices.begin(plan.snippets, plan.literal, true);
      await openWindow(plan);
    } finally {
      isOpening = false;
    }
  };

  /** On X11 the trigger goes with the same keys that paste, where nothing speaks against it; else before. */
  const replace = async ({ firing, category, snippets: [snippet], trailing, since, trigger }: Plan) => {
    if (firing.fromSuggestion && deps.keepsGrabbedKeyboard) {
      await waitUntil(() => !state.tabHeld, 5, TAB_UP_WITHIN_MS);
    }
    const fast =
      platform === 'linux' &&
      // Each Backspace would take the keyboard from the field for a moment, and with it what is being composed.
      !(category === 'cjk' && output.losesQuickKeys?.()) &&
      // The Tab that took a suggestion never reached the application.
      (firing.fromSuggestion || !state.tabHeld) &&
      env.ZQ_X11_FAST_PASTE !== '0' &&
      layout.x11PasteChordGuardAvailable();
    const inOneGo = fast && !output.waylandInject.isActive() && env.ZQ_X11_PASTE_OVERLAP !== '0';

    if (!inOneGo) {
      await waitUntil(() => !hasUnheardKeys(), 1, HEARD_WITHIN_MS);
      if (flight.typedSince() !== since) return { pasted: false, reason: 'typed_on' } as const;
    }
    const byHelper = !inOneGo && (await removal.clearTypedTrigger(trigger, fast));
    let known = flight.keysSince();

    const pasted = output.expandResourceValue(snippet.value, {
      type: snippet.type,
      target: trigger.window,
      allowOwnWindow: true,
      ...(firing.punctuation && { expansionPunctuation: firing.punctuation }),
      fast: fast && !byHelper,
      ...(inOneGo && { replaces: trigger.characters }),
      ...(trailing && { trailingKey: { kind: 'char', text: trailing } }),
      async typedMeanwhile() {
        // The hook's events wait for the next turn of the event loop.
        await new Promise((resolve) => setImmediate(resolve));
        await waitUntil(() => !hasUnheardKeys(), 1, HEARD_WITHIN_MS);
        known = flight.keysSince();
        return flight.typedSince(!inOneGo)?.slice(since.length) ?? null;
      },
      hasUnheardKeys: () => hasUnheardKeys() || flight.keysSince() !== known,
    });
    if (fast && !output.waylandInject.isActive()) textBeforeCaret?.holdGdbusSpawns(pasted);
    return pasted;
  };

  const fail = (reason: string) => {
    notices.failed(reason);
    reportInlineFailure(reason);
  };

  /** On Windows deletion and paste lie apart, and keys in between would be deleted or stand in front of the snippet. */
  const replaceUndisturbed = async (plan: Plan) => {
    let isReplaced = false;
    if (platform === 'win32') output.holdKeysUntil(() => isReplaced);
    try {
      return await replace(plan);
    } finally {
      isReplaced = true;
    }
  };

  const paste = async (plan: Plan) => {
    const what = `keyLength=${plan.firing.matchedString.length} id=${plan.snippets[0].id}`;
    const result = await replaceUndisturbed(plan);
    if (!result.pasted && result.reason === 'typed_on') {
      log.info('fire skipped: the caret has left the trigger');
      notices.failed(result.reason);
    } else if (!result.pasted) {
      log.warn(`expansion did NOT paste ${what} reason=${result.reason}`);
      fail(result.reason);
    } else if (!(await waitUntil(() => probe.verdict() !== 'blocked', 5, ECHO_WITHIN_MS))) {
      log.warn(`injection BLOCKED (no self-echo) ${what} expected=${probe.snapshot().expected}`);
      fail('injection_blocked');
    } else {
      log.info(`expanded ${what}`);
      notices.succeeded();
      const id = plan.snippets[0].id;
      cache.touchUsage(id);
      deps.reportGuideExpansion?.(id, 'inline', id === DEMO_ID);
    }
    // A trigger among the keys that went in front has other text behind it: deleting would take that.
    return { dropKeys: output.wasOvertaken?.() ?? false };
  };

  const isComposed = async ({ matchedString }: Firing) => {
    if (!(await parts.isComposing(matchedString))) return false;
    log.info('fire skipped: the text is still being composed');
    return true;
  };

  return async (firing: Firing): Promise<void> => {
    const plan = (await isComposed(firing)) ? null : planOf(firing);
    if (!plan) {
      flight.end();
      return;
    }
    state.matches += 1;
    const opensWindow = plan.snippets.length > 1 || plan.fields.length > 0;
    const isTest = env.ZQ_TEST_NO_PASTE === '1';
    if (isTest || !opensWindow) notices.begin(plan.snippets, plan.literal, false);
    if (isTest) {
      notices.succeeded();
      clearBuffer(state);
      flight.end();
      return;
    }
    probe.arm(plan.trigger.characters + 1);
    let end = { dropKeys: opensWindow };
    try {
      if (opensWindow) await replaceByWindow(plan);
      else end = await paste(plan);
    } catch (error) {
      if (error instanceof TypedOnError) log.info(`fire skipped: ${error.message}`);
      else {
        log.error('expansion error:', error);
        fail(error instanceof WindowChangedError ? 'paste_error' : 'expansion_error');
      }
    }
    probe.reset();
    flight.end(end);
  };
};
