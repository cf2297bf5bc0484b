/** Until the keyboard layouts are read, every question about them is answered with "can't tell". */
import type { MatcherDeps, MatcherLayout } from '#main/matcher/matcherDeps.ts';

const unknown = () => null;
const nothing = () => {};
const no = () => false;

const layout: MatcherLayout = {
  isAvailable: no,
  refreshOnKeystroke: nothing,
  refreshNow: nothing,
  decode: unknown,
  consumeLastDeadKeyChar: unknown,
  hasAltGrLayer: no,
  noteCapsLockKeydown: nothing,
  startWatching: nothing,
  stopWatching: nothing,
  getCurrentLayoutId: () => '',
  getActiveInputLanguageCategory: unknown,
  getActiveCjkLanguage: unknown,
  isCurrentKeyboardLatin: unknown,
  getActiveKeyboardLayoutLabel: unknown,
  canTypeChar: unknown,
  canTypeWordOnAnyLayout: unknown,
  sampleBaseLetters: unknown,
  keyComboForChar: unknown,
  getStarterPrefixHealAdvice: () => ({
    decided: false,
    needsHeal: false,
    newPrefix: ';',
    keepPrefixes: [],
  }),
  getPrefixToTeach: unknown,
  x11PasteChordGuardAvailable: no,
  x11PasteChordBlocked: unknown,
  x11PrintableKeyDown: unknown,
};

export const laterLayout = {
  layout,
  resolveDeadKeyOutcome: (_accent, char) => ({ kind: 'append', text: char }),
  staleModifiers: { onKeyDown: (event) => event, onKeyUp: nothing, noteSessionTransition: nothing },
} satisfies Partial<MatcherDeps>;
