import type { MatcherLayout } from '#main/matcher/matcherDeps.ts';
import type { InputMethod } from '#main/ports/inputMethod.ts';
import type { X11Keyboard } from '#main/ports/x11/x11Keyboard.ts';
import { timerBag } from '#shared/timerBag.ts';
import { createInputLanguage, type InputLanguage } from './inputLanguage.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { createLayoutDecoder, type LayoutDecoder } from './layoutDecoder.ts';
import { linuxInputMethod } from './linuxInputMethod.ts';
import { keyComboIn, mapCanTypeChar, pickPrefixToTeach, pickStarterPrefixAdvice } from './prefixAdvice.ts';
import { sampleLetters } from './scripts.ts';
import { createX11KeyState, type X11KeyState } from './x11KeyState.ts';

/** Each key asks for itself; this is for the pages that explain the keyboard while nobody types. */
const WATCH_MS = 2000;

export interface KeyboardLayout extends MatcherLayout, LayoutDecoder, InputLanguage, X11KeyState {}

interface KeyboardLayoutParts {
  platform: NodeJS.Platform;
  env: NodeJS.ProcessEnv;
  backend: LayoutBackend | null;
  x11: X11Keyboard | null;
  /** Linux: what composes texts there. */
  inputMethod?: Pick<InputMethod, 'engine' | 'isComposing'>;
}

/** Everything that the program asks about the user's keyboard. */
export const createKeyboardLayout = (parts: KeyboardLayoutParts): KeyboardLayout => {
  const { platform, env, backend, x11 } = parts;
  const decoder = createLayoutDecoder(backend);
  const inputMethod = platform === 'linux' ? linuxInputMethod(env, parts.inputMethod) : () => null;
  const { currentMap, installedLayoutMaps } = decoder;
  const timers = timerBag();

  return {
    ...decoder,
    ...createInputLanguage({
      platform,
      backend,
      decoder,
      inputMethod,
      isComposing: () => (parts.inputMethod?.engine() ? parts.inputMethod.isComposing() : null),
    }),
    ...createX11KeyState(x11, decoder.getCurrentLayoutId),
    startWatching: () =>
      timers.every('layout', WATCH_MS, () => {
        decoder.refreshNow();
      }),
    stopWatching: () => timers.stop('layout'),
    canTypeChar: (char, baseLayerOnly) => mapCanTypeChar(currentMap(), char, baseLayerOnly),
    canTypeWordOnAnyLayout(word) {
      const maps = installedLayoutMaps(true).filter((map) => map !== null);
      if (maps.length === 0) return null;
      return maps.some((map) => [...word].every((char) => mapCanTypeChar(map, char)));
    },
    sampleBaseLetters() {
      const map = currentMap();
      return map && sampleLetters(map);
    },
    keyComboForChar: (char) => keyComboIn(currentMap(), char),
    getStarterPrefixHealAdvice: (prefixes) =>
      pickStarterPrefixAdvice(installedLayoutMaps(), currentMap(), prefixes),
    getPrefixToTeach: (prefixes) => pickPrefixToTeach(installedLayoutMaps(), currentMap(), prefixes),
  };
};
