// The matcher without any snippet, so that it only reads along. Started by typedText.ts.
import { resolveDeadKeyOutcome } from '#main/layout/resolveDeadKeyOutcome.ts';
import { staleModifiers } from '#main/layout/staleModifiers.ts';
import { systemKeyboardLayout } from '#main/layout/systemKeyboardLayout.ts';
import { createInlineMatcher } from '#main/matcher/createInlineMatcher.ts';
import { loadGlobalHookLibrary } from '#main/ports/globalHook.ts';
import { systemForegroundWindow } from '#main/ports/systemForegroundWindow.ts';
import { systemKeySender } from '#main/ports/systemKeySender.ts';
import type { Typed } from './typedText.ts';

let typed = '';
const nothing = () => {};

const matcher = createInlineMatcher({
  platform: process.platform,
  env: process.env,
  loadHook: loadGlobalHookLibrary,
  keys: systemKeySender(),
  layout: systemKeyboardLayout(),
  resolveDeadKeyOutcome,
  staleModifiers,
  cache: {
    getAllResources: () => [],
    getResource: () => null,
    hasAny: () => false,
    usageCounts: () => new Map(),
    touchUsage: nothing,
    getCurrentUserId: () => null,
  },
  cacheEvents: { on: nothing, off: nothing },
  foreground: systemForegroundWindow(),
  ourWindowHasRealFocus: () => false,
  systemIdleSec: () => -1,
  report: nothing,
  output: {
    expandResourceValue: () => Promise.reject(new Error('there is nothing to expand')),
    pressThenHold: () => false,
    holdKeysUntil() {},
    patienceWith: () => () => true,
    takeBack: () => [],
    waitPasteModifiersClear: async () => {},
    readUserClipboardText: async () => '',
    waylandInject: { isActive: () => false, backspaceTracked: () => undefined },
  },
  suggestions: {
    rebuildSuggestionIndex: nothing,
    onKeyProcessed(_word, _reset, tail) {
      typed = tail;
    },
    onHardKey: nothing,
    onGlobalPointerDown: nothing,
    setWaylandPopupMode: nothing,
    handleWaylandPopupKey: () => false,
    popupClaimsKey: () => false,
  },
});
matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false });

process.on('message', () => {
  process.send?.({ text: typed, keys: Number(matcher.getDiagnostics().totalKeydowns) } satisfies Typed);
});
process.on('disconnect', () => {
  matcher.shutdown();
  process.exit();
});
process.send?.({ text: '', keys: 0 } satisfies Typed);
