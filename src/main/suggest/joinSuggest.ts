import type { Area } from '#main/area.ts';
import { systemFocusedField } from '#main/field/systemFocusedField.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import type { InlineMatcher } from '#main/matcher/createInlineMatcher.ts';
import type { MatcherLayout, SuggestionHooks } from '#main/matcher/matcherDeps.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { notify } from '#main/pages.ts';
import { systemScreenUnits } from '#main/ports/screenUnits.ts';
import { systemForegroundWindow } from '#main/ports/systemForegroundWindow.ts';
import type { Program } from '#main/program.ts';
import { runInSlices } from '#main/triggers/slices.ts';
import type { PhraseCandidate } from '#shared/records.ts';
import { type CaretAnswer, createCaretAnchor } from './caretAnchor.ts';
import { coversDisplay, fullscreenExemptProcesses } from './fullscreen.ts';
import { createGameChat } from './gameChat.ts';
import { createPhraseMiner, EMPTY_DIGEST } from './phraseMiner.ts';
import { placeAtCaret, placeInWindow, placeOnDisplay } from './placement.ts';
import { createPopup } from './popup.ts';
import type { PopupCard } from './popupCard.ts';
import { createPopupKeys } from './popupKeys.ts';
import { createPopupWindow } from './popupWindow.ts';
import { createSuggestionCoordinator, SUGGEST_FEATURES } from './suggestionCoordinator.ts';
import { readSuggestSavings, recordSuggestAccept } from './suggestSavings.ts';
import { throttledReport } from './throttledReport.ts';
import { createWaylandKeys } from './waylandKeys.ts';

interface Typing {
  matcher: Pick<InlineMatcher, 'acceptSuggestion' | 'isSuggestionSurfaceEnabled' | 'isPasting'>;
  layout: Pick<MatcherLayout, 'getActiveInputLanguageCategory'> & {
    activeImeIsAlphanumeric(): boolean | null;
  };
}

/** `typing` answers the matcher, which itself hears the suggestions' hooks. */
export const joinSuggest = (program: Program, typing: () => Typing) => {
  const { settings, cache, hotkeys, windows: programWindows } = program;
  const onLinux = process.platform === 'linux';
  const foreground = systemForegroundWindow();
  const field = systemFocusedField(foreground);
  const { toUnits, displayAt, primary } = systemScreenUnits;
  const chat = createGameChat();
  let byHelper = false;

  const readCaret = async (): Promise<CaretAnswer> => {
    const caret = await field.readCaret();
    return caret && caret !== 'refused' ? toUnits(caret) : caret;
  };
  const anchor = createCaretAnchor({ read: readCaret, polls: !onLinux, moved: () => popup.move() });

  const foregroundRect = () => {
    const rect = foreground.getForegroundWindowRect();
    return rect && toUnits(rect);
  };
  /** A game, most likely: only a caret shows that somebody writes there. */
  const isFullscreen = () => {
    if (onLinux || chat.isOpen()) return false;
    const rect = foregroundRect();
    if (!rect || !coversDisplay(rect, displayAt(rect).bounds)) return false;
    return !fullscreenExemptProcesses.has(foreground.getForegroundProcessName() ?? '');
  };
  const placeFor = (height: number) => {
    const caret = anchor.position();
    if (caret) return placeAtCaret(caret, displayAt(caret).workArea, height);
    const rect = foregroundRect();
    if (rect) return placeInWindow(rect, displayAt(rect).workArea, height);
    return placeOnDisplay(primary().workArea, height, onLinux);
  };

  const shortcuts = createPopupKeys({ hotkeys, press: (key) => coordinator.onPopupKey(key) });
  const grab = createWaylandKeys(waylandInject);
  const arrowsAvailable = () => !byHelper || waylandInject.isActive();
  const hasSeveralRows = ({ rows }: PopupCard) => rows.length > 1;

  const popup = createPopup({
    window: createPopupWindow({ windows: programWindows, gone: () => popup.hide() }),
    async prepare(card) {
      await anchor.find();
      return card.kind === 'offer' || anchor.position() !== null || !isFullscreen();
    },
    placeFor,
    keys: {
      take(card) {
        const arrows = hasSeveralRows(card) && arrowsAvailable();
        if (byHelper) grab.take(arrows);
        else shortcuts.take(arrows);
      },
      release() {
        shortcuts.release();
        grab.release();
      },
      arrows: (card) => arrowsAvailable() && (!hasSeveralRows(card) || byHelper || shortcuts.hasArrows()),
    },
    shown: (card) => coordinator.onShown(card),
  });
  const miner = createPhraseMiner((candidate) => coordinator.onCandidate(candidate));

  const savePhrase = (candidate: PhraseCandidate) => {
    const main = programWindows.live('MainWindow');
    if (main?.isMinimized()) main.restore();
    main?.show();
    main?.focus();
    notify('MainWindow', 'PhraseSaveRequest', candidate);
  };

  const coordinator = createSuggestionCoordinator({
    popup,
    miner,
    keyboard: {
      category: () => typing().layout.getActiveInputLanguageCategory(),
      composes: () => typing().layout.activeImeIsAlphanumeric() !== true,
    },
    field: {
      isPassword: field.isPassword,
      // The first question to an application takes it the longest.
      prepare: () => onLinux && void anchor.find(),
      noteFocusMoved: field.noteFocusMoved,
      forgetCaret: anchor.forget,
    },
    isEnabled: () => typing().matcher.isSuggestionSurfaceEnabled(),
    ourWindowHasFocus: () => process.env.ZQ_TEST_MODE !== '1' && program.ourWindowHasRealFocus(),
    accept: (...args) => typing().matcher.acceptSuggestion(...args),
    accepted: (_id, typed, valueLength) => recordSuggestAccept(settings, valueLength, typed),
    savePhrase,
    arrowsAvailable,
    report: throttledReport((event, props) =>
      notify('MainWindow', 'TelemetryTrackMessage', { event, props }),
    ),
    activeChanged: (active) => active && field.switchOn(),
    mustWait: () => typing().matcher.isPasting(),
    readLibrary: () => ({ rows: cache.getAllResources(), usage: cache.usageCounts() }),
  });
  const { internals } = coordinator;

  const hooks: SuggestionHooks = {
    rebuildSuggestionIndex: coordinator.rebuildSuggestionIndex,
    onKeyProcessed(...report) {
      chat.onKey();
      coordinator.onKeyProcessed(...report);
    },
    onHardKey: chat.onHardKey,
    onGlobalPointerDown: coordinator.onGlobalPointerDown,
    popupClaimsKey: shortcuts.claims,
    setWaylandPopupMode(on) {
      popup.hide();
      byHelper = on;
    },
    handleWaylandPopupKey(key) {
      const card = popup.card();
      if (!card) return false;
      const grabbed = grab.isGrabbed();
      const isArrow = key === 'up' || key === 'down';
      if (isArrow && !(grabbed && hasSeveralRows(card))) {
        popup.hide();
        return false;
      }
      // Not kept from the application, the Tab stands in its text now.
      coordinator.onPopupKey(key, key === 'tab' && !grabbed ? '\t' : '');
      return true;
    },
  };

  const requests = {
    applySuggestConfig(flags) {
      coordinator.setSuggestionFlags(flags ?? {});
      return true;
    },
    readSuggestSavings: () => readSuggestSavings(settings),
    readSuggestArrowsAvailable: arrowsAvailable,
    suspendSuggestions(on) {
      coordinator.setSuggestionsSuspended(Boolean(on));
      return true;
    },
    async readPhraseDigest() {
      if (!coordinator.isMining()) return EMPTY_DIGEST;
      const rules = { isWanted: () => true, mustWait: () => typing().matcher.isPasting() };
      return (await runInSlices(miner.digestSteps(), rules)) ?? EMPTY_DIGEST;
    },
    dismissMinedPhrase: (payload) => miner.dismiss(String(payload?.hash ?? '')),
    removeMinedPhrase: (payload) => miner.remove(String(payload?.hash ?? '')),
    testSuggestState: () => ({
      visible: popup.card() !== null,
      selectedIndex: popup.card()?.selected ?? 0,
      items: popup.card()?.rows ?? [],
      engineSize: internals.engine.size,
    }),
    testSuggestReset() {
      internals.reset();
      return true as const;
    },
  } satisfies Partial<RequestHandlers>;

  const sends = {
    acceptPopupRow: (payload) => coordinator.acceptFromRenderer(payload?.id),
    dismissSuggestPopup: () => coordinator.dismissFromRenderer(),
    acceptPopupSaveOffer: () => coordinator.acceptSaveOfferFromRenderer(),
    turnOffSuggestFeature(payload) {
      const feature = SUGGEST_FEATURES.find((name) => name === payload?.feature);
      if (!feature) return;
      coordinator.turnOffFromRenderer(feature);
      notify('MainWindow', 'SuggestFlagsNotice', { [feature]: false });
    },
  } satisfies Partial<SendHandlers>;

  return {
    requests,
    sends,
    hooks,
    textBeforeCaret: field.textBeforeCaret,
    startPhraseMiner: miner.open,
    getSuggestionFlags: coordinator.getSuggestionFlags,
    setSuggestionFlags: coordinator.setSuggestionFlags,
    profileChanged({ id }) {
      if (id === undefined) coordinator.forgetFlags();
    },
    switched() {
      popup.hide();
    },
    stop() {
      coordinator.teardownSuggestions();
      miner.flush();
    },
  } satisfies Area & Record<string, unknown>;
};
