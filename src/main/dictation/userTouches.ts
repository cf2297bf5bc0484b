/**
 * Counts the user's keys and clicks, in whatever way they call their snippets: the hook for typed triggers is off while
 * a hotkey does it.
 */
import { isWaylandSession } from '#main/displayServer.ts';
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import { NEUTRAL_HELPER_KEYS } from '#main/matcher/matcherKeyEvent.ts';
import { loadGlobalHookLibrary } from '#main/ports/globalHook.ts';
import { hookTouches } from '#main/ports/hookTouches.ts';
import { macTouches } from '#main/ports/mac/macTouches.ts';
import type { TypedKeys } from '#main/ports/typedKeys.ts';

interface Needs {
  native: Pick<NativeHelper, 'on'>;
  typedKeys: Pick<TypedKeys, 'touches'>;
}

const helperTouches = (native: Needs['native']) => {
  let touches = 0;
  native.on('key', ({ evdev }) => {
    if (!NEUTRAL_HELPER_KEYS.has(Number(evdev))) touches += 1;
  });
  native.on('pointer', () => {
    touches += 1;
  });
  return () => touches;
};

export const userTouches = ({ native, typedKeys }: Needs): (() => number) => {
  if (process.platform === 'win32') return hookTouches(loadGlobalHookLibrary);
  if (process.platform === 'darwin') return macTouches();
  return isWaylandSession() ? helperTouches(native) : typedKeys.touches;
};
