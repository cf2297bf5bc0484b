import type { Area } from '#main/area.ts';
import { systemFocusedField } from '#main/field/systemFocusedField.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import { waylandInject } from '#main/output/waylandInject.ts';
import { notify } from '#main/pages.ts';
import { systemScreenUnits } from '#main/ports/screenUnits.ts';
import { systemForegroundWindow } from '#main/ports/systemForegroundWindow.ts';
import type { Program } from '#main/program.ts';
import { runInSlices } from '#main/triggers/slices.ts';
import type { PhraseCandidate } from '#shared/records.ts';
import { createSuggestions, type Typing } from './createSuggestions.ts';
import { EMPTY_DIGEST } from './phraseMiner.ts';
import { createPopupWindow } from './popupWindow.ts';
import { SUGGEST_FEATURES } from './suggestionCoordinator.ts';
import { readSuggestSavings, recordSuggestAccept } from './suggestSavings.ts';

/** `typing` answers the matcher, which itself hears the suggestions' hooks. */
export const joinSuggest = (program: Program, typing: () => Typing) => {
  const { settings, cache, hotkeys, windows } = program;
  const foreground = systemForegroundWindow();
  const field = systemFocusedField(foreground);

  const savePhrase = (candidate: PhraseCandidate) => {
    const main = windows.live('MainWindow');
    if (main?.isMinimized()) main.restore();
    main?.show();
    main?.focus();
    notify('MainWindow', 'PhraseSaveRequest', candidate);
  };

  const { hooks, coordinator, popup, miner, arrowsAvailable } = createSuggestions({
    onLinux: process.platform === 'linux',
    typing,
    hotkeys,
    wayland: waylandInject,
    field,
    foreground,
    screen: systemScreenUnits,
    openWindow: (gone) => createPopupWindow({ windows, gone }),
    ourWindowHasFocus: () => process.env.ZQ_TEST_MODE !== '1' && program.ourWindowHasRealFocus(),
    accepted: (_id, typed, valueLength) => recordSuggestAccept(settings, valueLength, typed),
    savePhrase,
    *readLibrary() {
      return { rows: yield* cache.resourceSteps(), usage: cache.usageCounts() };
    },
    report: (event, props) => notify('MainWindow', 'TelemetryTrackMessage', { event, props }),
  });

  const requests = {
    applySuggestConfig(flags) {
      coordinator.setSuggestionFlags(flags ?? {});
      program.refreshTray();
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
      engineSize: coordinator.internals.engine.size,
    }),
    testSuggestReset() {
      coordinator.internals.reset();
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
      program.refreshTray();
      notify('MainWindow', 'SuggestFlagsNotice', { [feature]: false });
    },
  } satisfies Partial<SendHandlers>;

  return {
    requests,
    sends,
    hooks,
    textBeforeCaret: field.textBeforeCaret,
    readCaret: field.readCaret,
    startPhraseMiner: miner.open,
    getSuggestionFlags: coordinator.getSuggestionFlags,
    setSuggestionFlags: coordinator.changeSuggestionFlags,
    switched({ force }) {
      popup.hide();
      // Only a sign-out insists. A dashboard that has just loaded knows its account a moment later, or when its server is back.
      if (force) coordinator.forgetFlags();
    },
    stop() {
      coordinator.teardownSuggestions();
      miner.flush();
    },
  } satisfies Area & Record<string, unknown>;
};
