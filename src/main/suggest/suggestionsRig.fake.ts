import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { vi } from 'vitest';
import { createHotkeys } from '#main/hotkeys/hotkeys.ts';
import { matcherRig } from '#main/matcher/matcherRig.fake.ts';
import { fakeGlobalShortcuts } from '#main/ports/globalShortcuts.fake.ts';
import type { PhraseCandidate, Resource, SuggestFlags, SuggestionCardModel } from '#shared/records.ts';
import { createSuggestions } from './createSuggestions.ts';
import type { Caret } from './placement.ts';
import { POPUP_KEYS } from './popupKeys.ts';

const HOOK_CODES = { tab: 15, esc: 1, up: 57416, down: 57424 };
const DISPLAY = { x: 0, y: 0, width: 1280, height: 800 };

interface Options {
  flags?: Partial<SuggestFlags> | null;
  /** The hook tells of the popup's keys before the desktop does. */
  hookFirst?: boolean;
}

/** A desktop with one text field, the matcher and the suggestions; the popup's window only notes what it is told. */
export const suggestionsRig = (snippets: Resource[], { flags = {}, hookFirst = false }: Options = {}) => {
  const folder = mkdtempSync(join(tmpdir(), 'suggestions-'));
  const shortcuts = fakeGlobalShortcuts();
  const window = {
    there: true,
    visible: false,
    at: { x: 0, y: 0 },
    height: 0,
    model: null as SuggestionCardModel | null,
  };
  const field = {
    caret: { x: 300, y: 400, height: 16 } as Caret | null | 'refused',
    password: false as boolean | null,
    oneLine: false,
    needsTab: false,
    switchedOn: 0,
    asked: 0,
  };
  /** What a helper that reads the keyboard has been told, and whether it keeps the popup's keys to itself. */
  const helper = { told: [] as string[], grabs: true };
  const reports: string[] = [];
  const saved: PhraseCandidate[] = [];
  const gone: { tell?: () => void } = {};

  const suggestions = createSuggestions({
    onLinux: true,
    typing: () => ({
      matcher: rig.matcher,
      layout: { ...rig.deps.layout, activeImeIsAlphanumeric: () => false },
      foregroundNeedsTab: () => field.needsTab,
    }),
    hotkeys: createHotkeys({ shortcuts, refused() {} }),
    wayland: {
      isActive: () => true,
      popupGrab: (on, arrows) => helper.told.push(on ? `on ${arrows}` : 'off') > 0,
      isPopupGrabActive: () => helper.grabs,
    },
    field: {
      async isPassword() {
        field.asked += 1;
        return field.password;
      },
      isOneLine: async () => field.oneLine,
      async readCaret() {
        field.asked += 1;
        return field.caret && field.caret !== 'refused' ? { ...field.caret, width: 1 } : field.caret;
      },
      noteFocusMoved() {},
      switchOn() {
        field.switchedOn += 1;
      },
    },
    foreground: {
      captureForegroundWindow: () => rig.foreground.captureForegroundWindow(),
      getForegroundWindowRect: () => ({ x: 100, y: 100, width: 600, height: 400 }),
      getForegroundProcessName: () => null,
    },
    screen: {
      toUnits: (rect) => rect,
      displayAt: () => ({ bounds: DISPLAY, workArea: DISPLAY }),
      primary: () => ({ bounds: DISPLAY, workArea: DISPLAY }),
    },
    openWindow(tell) {
      gone.tell = tell;
      return {
        exists: () => window.there,
        show: (at, height) => Object.assign(window, { at, height, visible: true }),
        place: (at, height) => Object.assign(window, { at, height }),
        hide: () => Object.assign(window, { visible: false }),
        send: (model) => Object.assign(window, { model }),
      };
    },
    ourWindowHasFocus: () => false,
    accepted: () => reports.push('accepted'),
    savePhrase: (candidate) => saved.push(candidate),
    // biome-ignore lint/correctness/useYield: they are at hand
    *readLibrary() {
      return { rows: snippets, usage: undefined };
    },
    report: (event) => reports.push(event),
  });
  const rig = matcherRig({ snippets, deps: { suggestions: suggestions.hooks } });
  suggestions.miner.open(join(folder, 'phrases.json'));
  if (flags) suggestions.coordinator.setSuggestionFlags(flags);

  return {
    ...suggestions,
    rig,
    window,
    field,
    helper,
    reports,
    saved,
    folder,
    shortcuts,
    /** The rows that are seen, the selected one with a star. */
    seen: () =>
      window.visible
        ? (window.model?.items.map(({ name, literal }, at) =>
            at === window.model?.selectedIndex ? `*${name || literal}` : name || literal,
          ) ?? [])
        : null,
    async write(text: string, pauseMs = 400) {
      await rig.typeAt(text, 30);
      await vi.advanceTimersByTimeAsync(pauseMs);
    },
    /** A key as a desktop handles it: whoever has taken it gets it, else the field. Answers whether that did. */
    async press(key: keyof typeof HOOK_CODES): Promise<boolean> {
      const accelerator = POPUP_KEYS[key];
      const isTaken = shortcuts.isRegistered(accelerator);
      const hear = () => rig.press({ keycode: HOOK_CODES[key] });
      if (hookFirst) hear();
      if (isTaken) shortcuts.press(accelerator);
      if (!hookFirst) hear();
      await vi.advanceTimersByTimeAsync(300);
      return !isTaken;
    },
    loseWindow() {
      Object.assign(window, { there: false, visible: false });
      gone.tell?.();
    },
    close() {
      rig.close();
      suggestions.coordinator.teardownSuggestions();
      rmSync(folder, { recursive: true });
    },
  };
};
