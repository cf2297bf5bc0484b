import type { HookKeyDown } from '#main/ports/keyboardHook.ts';
import { HOOK_KEYS } from './keySets.ts';
import type { MatcherLayout } from './matcherDeps.ts';

type Modifier = 'ctrlKey' | 'altKey';

const MODIFIERS = new Map<number, Modifier>([
  [HOOK_KEYS.leftCtrl, 'ctrlKey'],
  [HOOK_KEYS.leftAlt, 'altKey'],
]);

/**
 * Many make Ctrl or Escape of Caps Lock. The hook only tells which key it is, so its events are put right here: they name
 * the key that it acts as, and the modifiers that hold.
 */
export const createMovedKeys = (layout: Pick<MatcherLayout, 'actsAs'>) => {
  const held = new Set<number>();

  return {
    down<E extends HookKeyDown>(event: E): E {
      const keycode = layout.actsAs(event.keycode);
      if (keycode !== event.keycode) held.add(event.keycode);
      if (held.size === 0) return event;
      const modifiers: Partial<Record<Modifier, boolean>> = {};
      for (const [keys, on] of [
        [[...held], false],
        [[...held].map((key) => layout.actsAs(key)), true],
      ] as const) {
        for (const key of keys) {
          const modifier = MODIFIERS.get(key);
          if (modifier) modifiers[modifier] = on;
        }
      }
      return { ...event, ...modifiers, keycode };
    },
    up({ keycode }: HookKeyDown): void {
      held.delete(keycode);
    },
    /** Nobody has told of the keys for a while. */
    forget: () => held.clear(),
  };
};
