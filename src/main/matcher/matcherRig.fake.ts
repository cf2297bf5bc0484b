import { EventEmitter } from 'node:events';
import { vi } from 'vitest';
import type { LibraryNews } from '#main/cache/library.ts';
import { addLogSink } from '#main/log.ts';
import type { ExpandOptions, ExpandResult } from '#main/output/snippetExpander.ts';
import { takeBack } from '#main/output/takeBack.ts';
import { connectPages } from '#main/pages.ts';
import { fakeForegroundWindow } from '#main/ports/foregroundWindow.fake.ts';
import { fakeKeyboardHook } from '#main/ports/keyboardHook.fake.ts';
import { recordingKeySender } from '#main/ports/keySender.fake.ts';
import { KEYS, type KeyName } from '#main/ports/keys.ts';
import type { Resource } from '#shared/records.ts';
import { codePoints, dropLastGrapheme } from '#shared/text.ts';
import { createInlineMatcher } from './createInlineMatcher.ts';
import type { MatcherDeps } from './matcherDeps.ts';
import type { InlineMatcherConfig } from './matcherState.ts';
import { snippetRows } from './snippetRows.fake.ts';

export const HOOK_TABLE: Record<string, number> = {
  Escape: 1,
  Backspace: 14,
  Tab: 15,
  Enter: 28,
  Ctrl: 29,
  Shift: 42,
  Alt: 56,
  Space: 57,
  CapsLock: 58,
  F5: 63,
  AltRight: 3640,
  ArrowUp: 57416,
  ArrowLeft: 57419,
  Delete: 3667,
  Numpad1: 79,
  NumpadAdd: 78,
};

export const COMPOSE_KEY = 0x0e5d;

const US_ROWS = [
  { from: 2, plain: '1234567890-=', shifted: '!@#$%^&*()_+' },
  { from: 16, plain: 'qwertyuiop[]', shifted: 'QWERTYUIOP{}' },
  { from: 30, plain: "asdfghjkl;'`", shifted: 'ASDFGHJKL:"~' },
  { from: 43, plain: '\\zxcvbnm,./', shifted: '|ZXCVBNM<>?' },
  { from: 57, plain: ' ', shifted: ' ' },
];

/** A US keyboard with a dead acute accent on the key left of 1 when AltGr is held, and "é" beside it. */
const US_KEYS = new Map<string, { keycode: number; shiftKey: boolean }>();
const US_CHARS = new Map<number, string>();
for (const { from, plain, shifted } of US_ROWS) {
  for (const [index, char] of [...plain].entries()) {
    US_KEYS.set(char, { keycode: from + index, shiftKey: false });
    US_CHARS.set(from + index, char);
  }
  for (const [index, char] of [...shifted].entries()) {
    if (!US_KEYS.has(char)) US_KEYS.set(char, { keycode: from + index, shiftKey: true });
    US_CHARS.set(from + index + 65536, char);
  }
}

export const snippet = (literal: string, row: Partial<Resource> = {}): Resource => {
  const [{ team_id: teamId, company_id: companyId, variableChoices: _, prefix = null, ...rest }] =
    snippetRows(literal) as [ReturnType<typeof snippetRows>[number]];
  return {
    ...rest,
    prefix,
    teamId,
    companyId,
    userId: 1,
    variableChoices: null,
    theme: null,
    language: null,
    terminalType: null,
    tabSize: null,
    aliases: null,
    updatedAt: null,
    createdAt: null,
    ...row,
  };
};

const toRows = (entries: (string | Resource)[]) =>
  entries.map((entry, index) => (typeof entry === 'string' ? snippet(entry, { id: index + 1 }) : entry));

interface RigOptions {
  snippets?: (string | Resource)[];
  config?: Partial<InlineMatcherConfig>;
  deps?: Partial<MatcherDeps>;
  /** The snippets reach the application after this time. */
  pasteMs?: number;
}

/**
 * The matcher between a keyboard and one text field, as on a real desktop: what the user types reaches the
 * field first, the program's own keys change it too and come back through the hook.
 */
export const matcherRig = ({ snippets = [], config = {}, deps = {}, pasteMs = 40 }: RigOptions = {}) => {
  const field = { text: '' };
  const hook = fakeKeyboardHook(HOOK_TABLE);
  const notices: { name: string; payload: unknown }[] = [];
  const reports: { event: string; properties: Record<string, unknown> }[] = [];
  const logs: string[] = [];
  const expansions: { value: string; options: ExpandOptions }[] = [];
  const used: unknown[] = [];
  const foreground = fakeForegroundWindow();
  let rows = toRows(snippets);
  const cacheEvents = new EventEmitter<{ 'cache-changed': [news?: LibraryNews] }>();
  const layout = {
    category: 'other' as string | null,
    deadKey: false,
    available: true,
    isWatched: false,
    alphanumeric: null as boolean | null,
  };
  const result: { next: ExpandResult } = { next: { pasted: true } };

  const unsubscribe = [
    connectPages((_to, name, payload) => notices.push({ name, payload })),
    addLogSink((_level, line) => logs.push(line)),
  ];

  /** A key that the program sends: the field has it at once, the hook reports it a moment later. */
  const onSend = (line: string) => {
    for (const stroke of line.split(' ')) {
      const pressed = stroke.startsWith('+');
      const key = stroke.slice(1) as KeyName;
      if (pressed && key === 'backspace') field.text = dropLastGrapheme(field.text);
      const event = { keycode: KEYS[key].hook };
      setImmediate(() => (pressed ? hook.press(event) : hook.release(event)));
    }
  };
  const keys = recordingKeySender({ onSend });

  const all: MatcherDeps = {
    platform: 'linux',
    env: { XDG_SESSION_TYPE: 'x11', DISPLAY: ':1' },
    loadHook: () => ({ hook, error: null }),
    keys,
    layout: {
      isAvailable: () => layout.available,
      refreshOnKeystroke() {},
      refreshNow() {},
      decode(keycode, shift, ctrl, alt, meta) {
        if (meta || ctrl) return null;
        if (alt) return keycode === 41 ? '' : keycode === 18 ? 'é' : null;
        return US_CHARS.get(keycode + (shift ? 65536 : 0)) ?? null;
      },
      consumeLastDeadKeyChar: () => '´',
      hasAltGrLayer: () => true,
      isComposeKey: (keycode) => keycode === COMPOSE_KEY,
      actsAs: (keycode) => keycode,
      noteCapsLockKeydown() {},
      startWatching() {
        layout.isWatched = true;
      },
      stopWatching() {
        layout.isWatched = false;
      },
      getCurrentLayoutId: () => '0:us|:113:97:121',
      getActiveInputLanguageCategory: () => layout.category,
      getActiveCjkLanguage: () => null,
      activeImeIsAlphanumeric: () => layout.alphanumeric,
      isCurrentKeyboardLatin: () => true,
      getActiveKeyboardLayoutLabel: () => 'us',
      canTypeChar: (char) => US_KEYS.has(char),
      canTypeWordOnAnyLayout: () => true,
      sampleBaseLetters: () => 'qwe',
      keyComboForChar: () => null,
      getStarterPrefixHealAdvice: () => ({
        decided: true,
        needsHeal: false,
        newPrefix: ';',
        keepPrefixes: [';'],
      }),
      getPrefixToTeach: (prefixes) => (prefixes === null ? ';' : (prefixes[0] ?? null)),
      x11PasteChordGuardAvailable: () => true,
      x11PrintableKeyDown: () => false,
    },
    resolveDeadKeyOutcome: (accent, char) =>
      char === ' '
        ? { kind: 'append', text: accent ?? '' }
        : { kind: 'append', text: 'aeiou'.includes(char) ? char : `${accent}${char}` },
    staleModifiers: { onKeyDown: (event) => event, onKeyUp() {}, noteSessionTransition() {} },
    cache: {
      getAllResources: () => rows,
      getResource: (id) => rows.find((row) => row.id === id) ?? null,
      hasAny: () => rows.length > 0,
      usageCounts: () => new Map(),
      touchUsage: (id) => used.push(id),
      getCurrentUserId: () => 1,
    },
    cacheEvents,
    foreground,
    ourWindowHasRealFocus: () => false,
    systemIdleSec: () => -1,
    report: (event, properties = {}) => reports.push({ event, properties }),
    output: {
      async expandResourceValue(value, options = {}) {
        expansions.push({ value, options });
        await new Promise((resolve) => setTimeout(resolve, pasteMs));
        if (result.next.pasted) {
          const meanwhile = (await options.typedMeanwhile?.()) ?? null;
          if (meanwhile === null && options.replaces) return { pasted: false, reason: 'typed_on' };
          keys.repeat('backspace', (options.replaces ?? 0) + (meanwhile ?? '').length);
          keys.tap('leftControl', 'v');
          field.text +=
            value +
            (options.expansionPunctuation ?? '') +
            (options.trailingKey?.text ?? '') +
            (meanwhile ?? '');
        }
        return result.next;
      },
      waitPasteModifiersClear: async () => {},
      pressThenHold: (target, press) => foreground.whileInFront(target, press),
      holdKeysUntil() {},
      patienceWith: () => () => true,
      takeBack: (characters) => takeBack(characters, false),
      readUserClipboardText: async () => 'copied',
      waylandInject: { isActive: () => false, backspaceTracked: () => undefined },
    },
    ...deps,
  };

  const matcher = createInlineMatcher(all);
  matcher.setConfig({ enabled: true, expansionStyle: 'instant', expandOnPunctuation: false, ...config });

  const press = (event: Partial<Parameters<typeof hook.press>[0]> & { keycode: number }) => {
    hook.press(event);
    hook.release(event);
  };

  return {
    matcher,
    deps: all,
    hook,
    keys,
    field,
    foreground,
    layout,
    notices,
    reports,
    logs,
    expansions,
    used,
    press,
    /** Makes every expansion end like this. */
    expansionsEnd(next: ExpandResult) {
      result.next = next;
    },
    /** Types without a pause; the field holds a character before the hook tells of it. */
    type(text: string) {
      for (const char of codePoints(text)) {
        field.text += char;
        const key = US_KEYS.get(char);
        if (!key) throw new Error(`no key types ${char}`);
        press(key);
      }
    },
    /** One key at a time, as people type. */
    async typeAt(text: string, msPerKey: number) {
      for (const char of codePoints(text)) {
        this.type(char);
        await vi.advanceTimersByTimeAsync(msPerKey);
      }
    },
    enter() {
      field.text += '\n';
      press({ keycode: 28 });
    },
    backspace() {
      field.text = dropLastGrapheme(field.text);
      press({ keycode: 14 });
    },
    settle: (ms = 1000) => vi.advanceTimersByTimeAsync(ms),
    setSnippets(...next: (string | Resource)[]) {
      rows = toRows(next);
      cacheEvents.emit('cache-changed');
    },
    /** As a sync does it, which tells what has changed. */
    change(changed: Resource[], removed: number[] = [], unfinished = false) {
      const ids = new Set([...removed, ...changed.map(({ id }) => id)]);
      rows = [...rows.filter(({ id }) => !ids.has(id)), ...changed];
      cacheEvents.emit('cache-changed', { changed, removed, unfinished });
    },
    named: (name: string) => notices.filter((notice) => notice.name === name).map(({ payload }) => payload),
    reported: (event: string) =>
      reports.filter((report) => report.event === event).map(({ properties }) => properties),
    close() {
      matcher.shutdown();
      for (const end of unsubscribe) end();
    },
  };
};
