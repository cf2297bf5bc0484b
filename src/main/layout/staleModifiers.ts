import { logger } from '#main/log.ts';
import type { StaleModifiers } from '#main/matcher/matcherDeps.ts';
import { type ModifierState, readOsModifiers } from '#main/ports/osModifiers.ts';
import { timerBag } from '#shared/timerBag.ts';

const log = logger('staleModifiers');

/** So many keys in a row with a mismatch prove it. */
const CONFIRM_KEYS = 3;
const RECHECK_MS = 40;
/** Sleep and the lock screen swallow releases: for so long one key proves it. */
const SUSPECT_MS = 60_000;

type Modifier = keyof ModifierState;

const MODIFIERS: readonly Modifier[] = ['shiftKey', 'ctrlKey', 'altKey', 'metaKey'];
const MODIFIER_KEYS = new Map<number, Modifier>([
  [42, 'shiftKey'],
  [54, 'shiftKey'],
  [29, 'ctrlKey'],
  [3613, 'ctrlKey'],
  [56, 'altKey'],
  [3640, 'altKey'],
  [3675, 'metaKey'],
  [3676, 'metaKey'],
]);

/**
 * The hook can miss the release of a modifier. Every key would then look like a chord, so the system is asked, and
 * the hook not believed about that modifier until it reports a release.
 */
export const createStaleModifierHealer = (
  read: () => ModifierState | null = readOsModifiers,
): StaleModifiers => {
  const counts: Record<Modifier, number> = { shiftKey: 0, ctrlKey: 0, altKey: 0, metaKey: 0 };
  const ignored = new Set<Modifier>();
  const rechecks = timerBag();
  let suspectUntil = 0;

  const forget = (modifier: Modifier) => {
    counts[modifier] = 0;
    ignored.delete(modifier);
    rechecks.stop(modifier);
  };

  const ignore = (modifier: Modifier, reason: string) => {
    ignored.add(modifier);
    log.warn(
      `${modifier}: the native hook reports it held, the OS reports it up (${reason}) — ignoring the hook for this modifier until it reports a release`,
    );
  };

  const countMismatch = (modifier: Modifier) => {
    counts[modifier] += 1;
    // Shift is pressed with letters all the time, and a moment between key and question proves nothing.
    if (modifier !== 'shiftKey' && Date.now() < suspectUntil) {
      ignore(modifier, 'first key after a session transition');
    } else if (counts[modifier] >= CONFIRM_KEYS) ignore(modifier, `${CONFIRM_KEYS} keys in a row`);
  };

  return {
    onKeyDown(event) {
      for (const modifier of MODIFIERS) if (!event[modifier]) forget(modifier);
      const held = MODIFIERS.filter((modifier) => event[modifier]);
      const system = held.length > 0 ? read() : null;
      if (!system) return event;

      let healed = event;
      for (const modifier of held) {
        if (system[modifier]) {
          counts[modifier] = 0;
          continue;
        }
        if (!ignored.has(modifier) && !MODIFIER_KEYS.has(event.keycode)) countMismatch(modifier);
        if (ignored.has(modifier)) healed = { ...healed, [modifier]: false };
      }
      return healed;
    },
    onKeyUp(event) {
      const modifier = MODIFIER_KEYS.get(event.keycode);
      if (!modifier) return;
      if (!event[modifier]) {
        forget(modifier);
        return;
      }
      if (ignored.has(modifier) || rechecks.has(modifier)) return;
      rechecks.after(modifier, RECHECK_MS, () => {
        if (read()?.[modifier] === false) ignore(modifier, 'after a modifier key went up');
      });
    },
    noteSessionTransition() {
      suspectUntil = Date.now() + SUSPECT_MS;
    },
  };
};

export const staleModifiers = createStaleModifierHealer();
