/** The suggestions' parts, joined: what is typed goes in, the popup and its keys come out. */
import type { FocusedField } from '#main/field/systemFocusedField.ts';
import type { InlineMatcher } from '#main/matcher/createInlineMatcher.ts';
import type { MatcherLayout, SuggestionHooks } from '#main/matcher/matcherDeps.ts';
import type { WaylandInject } from '#main/output/waylandInject.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { ScreenUnits } from '#main/ports/screenUnits.ts';
import { type CaretAnswer, createCaretAnchor } from './caretAnchor.ts';
import { coversDisplay, fullscreenExemptProcesses } from './fullscreen.ts';
import { createGameChat } from './gameChat.ts';
import { createPhraseMiner } from './phraseMiner.ts';
import { placeAtCaret, placeInWindow, placeOnDisplay } from './placement.ts';
import { createPopup, type PopupWindow } from './popup.ts';
import type { PopupCard } from './popupCard.ts';
import { createPopupKeys, type PopupKeysNeeds } from './popupKeys.ts';
import { createSuggestionCoordinator, type SuggestionCoordinatorDeps } from './suggestionCoordinator.ts';
import { throttledReport } from './throttledReport.ts';
import { createWaylandKeys } from './waylandKeys.ts';

export interface Typing {
  matcher: Pick<
    InlineMatcher,
    'acceptSuggestion' | 'isSuggestionSurfaceEnabled' | 'isPasting' | 'isComposing'
  >;
  layout: Pick<MatcherLayout, 'getActiveInputLanguageCategory'> & {
    activeImeIsAlphanumeric(): boolean | null;
  };
  foregroundNeedsTab(): boolean;
}

export interface SuggestionsNeeds
  extends Pick<SuggestionCoordinatorDeps, 'ourWindowHasFocus' | 'accepted' | 'savePhrase' | 'readLibrary'> {
  onLinux: boolean;
  /** The matcher, which itself hears the suggestions' hooks. */
  typing(): Typing;
  hotkeys: PopupKeysNeeds['hotkeys'];
  wayland: Pick<WaylandInject, 'isActive' | 'popupGrab' | 'isPopupGrabActive'>;
  field: FocusedField;
  foreground: Pick<
    ForegroundWindow,
    'captureForegroundWindow' | 'getForegroundWindowRect' | 'getForegroundProcessName'
  >;
  screen: ScreenUnits;
  /** `gone` is for a window that went away by itself. */
  openWindow(gone: () => void): PopupWindow;
  report(event: string, properties: Record<string, unknown>): void;
}

const hasSeveralRows = ({ rows }: PopupCard) => rows.length > 1;

export const createSuggestions = (needs: SuggestionsNeeds) => {
  const { onLinux, typing, wayland, field, foreground, screen } = needs;
  const { toUnits, displayAt, primary } = screen;
  const chat = createGameChat();
  let byHelper = false;

  const readCaret = async (): Promise<CaretAnswer> => {
    const caret = await field.readCaret();
    return caret && caret !== 'refused' ? toUnits(caret) : caret;
  };
  const anchor = createCaretAnchor({
    read: readCaret,
    polls: !onLinux,
    windowInFront: foreground.captureForegroundWindow,
    moved: () => popup.move(),
  });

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

  const shortcuts = createPopupKeys({ hotkeys: needs.hotkeys, press: (key) => coordinator.onPopupKey(key) });
  const grab = createWaylandKeys(wayland);
  const arrowsAvailable = () => !byHelper || wayland.isActive();

  const popup = createPopup({
    window: needs.openWindow(() => popup.hide()),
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
  const mustWait = () => typing().matcher.isPasting();
  const miner = createPhraseMiner((candidate) => coordinator.onCandidate(candidate), mustWait);

  const coordinator = createSuggestionCoordinator({
    ...needs,
    popup,
    miner,
    keyboard: {
      category: () => typing().layout.getActiveInputLanguageCategory(),
      composes: () => typing().layout.activeImeIsAlphanumeric() !== true,
      isComposing: (word) => typing().matcher.isComposing(word),
    },
    field: {
      isPassword: field.isPassword,
      needsTab: () => typing().foregroundNeedsTab() || field.isOneLine(),
      // The first question to an application takes it the longest.
      prepare: () => onLinux && void anchor.find(),
      noteFocusMoved: field.noteFocusMoved,
      forgetCaret: anchor.forget,
    },
    isEnabled: () => typing().matcher.isSuggestionSurfaceEnabled(),
    accept: (...args) => typing().matcher.acceptSuggestion(...args),
    arrowsAvailable,
    report: throttledReport(needs.report),
    activeChanged: (active) => active && field.switchOn(),
    mustWait,
  });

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
      // A Tab that was not kept from the application stands in its text now.
      coordinator.onPopupKey(key, key === 'tab' && !grabbed ? '\t' : '');
      return true;
    },
  };

  return { hooks, coordinator, popup, miner, arrowsAvailable };
};
