/** The three hotkeys that bring snippets without typed triggers. */
import { expansionSwitches } from '#main/expansionSwitches.ts';
import type { Hotkey } from '#main/hotkeys/hotkeys.ts';
import type { KeyboardLayout } from '#main/layout/createKeyboardLayout.ts';
import { logger } from '#main/log.ts';
import type { Output } from '#main/output/output.ts';
import { notify } from '#main/pages.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { Program } from '#main/program.ts';
import { runInSlices } from '#main/triggers/slices.ts';
import { isTriggerBasedOnlyActivation } from '#shared/activationModes.ts';
import type { NoticePayload } from '#shared/messages.ts';
import { QUICK_ACCESS_HOTKEY } from '#shared/quickAccessHotkey.ts';
import type { TriggersState, WatcherToggle } from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import { timerBag } from '#shared/timerBag.ts';
import type { CapturedWords, WordInPlace } from './capturedWords.ts';
import { hotkeyKeys } from './hotkeyKeys.ts';
import { mainConfig } from './mainConfig.ts';
import type { OpenPasteDoor } from './openPasteDoor.ts';
import { isPasteLocked } from './pasteLock.ts';
import { profileFor, type ScriptProfile } from './scriptProfile.ts';
import type { CaptureAnswer, CaptureRequest } from './triggerCapture.ts';
import type { TypedOn, TypedOnWatch } from './typedOn.ts';
import { type CapturedWord, findTyped, type WantedWord } from './wordBefore.ts';

const log = logger('hotkeyWatch');

const CAPTURE_LIMIT_MS = 7500;
/** Longer than anybody needs to fill in a form. */
const TYPING_MATTERS_MS = 600_000;
/** Keys that nobody reads would pile up. */
const READ_KEYS_MS = 10_000;
const MOST_REPORTS = 25;
const LISTS = [
  'QuickAccessWindow',
  'PreviewResourcesWindow',
  'MultipleResourcesWindow',
  'ReplacementsWindow',
] as const;

type Abort = NoticePayload<'TriggerAbortNotice'>;

export interface SnippetHotkeysNeeds {
  platform: NodeJS.Platform;
  program: Pick<
    Program,
    'cache' | 'hotkeys' | 'windows' | 'ourWindowHasRealFocus' | 'report' | 'reportError'
  >;
  layout: Pick<KeyboardLayout, 'getActiveInputLanguageCategory'>;
  output: Pick<Output, 'borrow' | 'flushPendingClipboardRestore'>;
  foreground: ForegroundWindow;
  typing: Pick<TypedOnWatch, 'listen' | 'stop' | 'before' | 'since' | 'rest'>;
  isForegroundTerminal(): boolean;
  isComposing(): boolean;
  arrowsLeaveCell(): boolean;
  /** Windows: the application in front has more rights than we do, so our keys don't reach it. */
  isForegroundAboveUs(): boolean | null;
  noteElevatedTarget(): void;
  capture(request: CaptureRequest): Promise<CaptureAnswer>;
  words: CapturedWords;
  door: OpenPasteDoor;
}

export const createSnippetHotkeys = (needs: SnippetHotkeysNeeds) => {
  const { platform, program, layout, output, foreground, typing, capture, words, door } = needs;
  const { windows } = program;
  const timers = timerBag();
  const isCapturing = () => timers.has('capture');
  let reports = 0;
  let lastWord = 0;

  /** Pressed again, because nothing has come yet. */
  const isImpatient = () => {
    const word = words.onItsWay();
    return word !== undefined && foreground.foregroundIsExactWindow(word.target) !== false;
  };

  /** One press a second, and none while a word is being read or a snippet is on its way. */
  const throttled = (isOn: () => boolean, run: () => void) => {
    let firedAt = Number.NEGATIVE_INFINITY;
    return () => {
      if (!isOn()) return;
      const now = Date.now();
      const isTooSoon = now - firedAt < mainConfig.kernel.executionThrottle;
      if (isTooSoon || isCapturing() || isPasteLocked() || isImpatient()) {
        log.info('pressed again too soon');
        return;
      }
      firedAt = now;
      run();
    };
  };

  const abort = (hotkey: string, reason: Abort['reason'], source?: 'preview') =>
    notify('MainWindow', 'TriggerAbortNotice', {
      reason,
      hotkey,
      ...(source ? { source } : { ourWindowFocused: false }),
    });

  /** Where copying can't work or does harm. */
  const refusal = (): Abort['reason'] | null => {
    if (platform === 'win32' && needs.isForegroundAboveUs()) {
      needs.noteElevatedTarget();
      return 'ELEVATED_TARGET';
    }
    // The input method would take the keys that select and copy.
    if (needs.isComposing()) return 'COMPOSING';
    // In a terminal the copy keys stop the program that runs.
    return platform !== 'darwin' && needs.isForegroundTerminal() ? 'TERMINAL_IN_FRONT' : null;
  };

  const readKeys = async () => {
    const rules = { isWanted: () => true, mustWait: () => false };
    const rows = (await runInSlices(program.cache.triggerKeySteps(), rules)) ?? [];
    // The lesson's word is not among the user's own.
    return [...rows, program.cache.getResource(DEMO_ID)].flatMap((row) => row?.key || []);
  };
  const knownKeysFor = async (profile: ScriptProfile) =>
    profile.hotkeyCapture === 'suffix' ? readKeys() : [];

  const prefixesOf = (key: string) =>
    [...new Set([key, key.toLowerCase()])]
      .flatMap((text) => program.cache.getResourcesByKey(text))
      .flatMap(({ prefix }) => prefix || [])
      .sort((one, other) => other.length - one.length);

  const calls = (word: string) =>
    [word, word.toLowerCase()].some(
      (key) =>
        program.cache.getResourcesByKey(key).length > 0 || program.cache.getDemoResourceByKey(key) !== null,
    );

  /** Where a library of many pages has been broken off, more than the time is kept. */
  const isLibraryHere = () => /^\S+$/.test(program.cache.getLastSyncTime() ?? '');

  /**
   * Part of a trigger may have stood there already, and a page may have taken the first letters as its shortcuts. The
   * preview needs no end of one.
   */
  const mayBeTrigger = async (typed: string, { anyWord, knownKeys }: WantedWord) => {
    const part = typed.toLowerCase();
    const all = knownKeys.length > 0 ? knownKeys : await readKeys();
    const keys = all.map((key) => key.toLowerCase()).filter((key) => key !== part);
    return keys.some((key) => part.endsWith(key) || (anyWord ? key.includes(part) : key.endsWith(part)));
  };

  /**
   * What was typed, where that tells of the word before the caret. It may be the end of one that stood there already, or
   * begin with a page's shortcut, and it may be a password, which no application lets anybody copy. So a word that the
   * library lacks counts only where the user has also typed what stands before it, or where copying could find no trigger
   * either: a table in a page or a terminal there would act on the keys. Nobody else may see it then.
   */
  const telling = async (typed: string, wanted: WantedWord) => {
    const word = findTyped(typed, wanted)?.trigger ?? '';
    const found = wanted.anyWord && word ? program.cache.searchLibrary(word) : [];
    const begins = ({ key }: { key: string | null }) => key?.toLowerCase().startsWith(word.toLowerCase());
    // In a cell nothing can be copied instead.
    const isKnown = calls(word) || found.some(begins) || (found.length > 0 && needs.arrowsLeaveCell());
    if (isKnown) return { typedBefore: typed, isUnknown: false };
    // Scripts that write words without blanks have no word but a trigger.
    const part = word || typed.trim();
    const isAll = /\s/.test(typed.trimEnd()) || (part !== '' && !(await mayBeTrigger(part, wanted)));
    const isWhole = isLibraryHere() && isAll && !calls(word.slice(1));
    return { typedBefore: isWhole ? typed : '', isUnknown: isWhole && found.length === 0 };
  };

  /** Reads the word before the caret; the user's clipboard is on its way back when this ends. */
  const readWord = async (hotkey: string, anyWord = false) => {
    const started = performance.now();
    const profile = profileFor(layout.getActiveInputLanguageCategory());
    const target = foreground.captureForegroundWindow();
    words.settle();
    const loan = await output.borrow();
    try {
      // Whoever types fast has gone on since the hotkey.
      const typedOn = typing.since(target, hotkeyKeys(hotkey, platform));
      timers.after('typing', TYPING_MATTERS_MS, () => {
        words.settle();
        typing.rest();
      });
      const wanted = { knownKeys: await knownKeysFor(profile), prefixesOf, anyWord };
      const { typedBefore, isUnknown } = await telling(typing.before(hotkeyKeys(hotkey, platform)), wanted);
      const { word, presses } = await capture({
        ...wanted,
        hotkey,
        profile,
        target,
        loan,
        typedOn,
        typedBefore,
        // The snippet may ask for something first: in a window, where the user types at once.
        isOver: door.nextWindow(() => isCapturing() || words.isWaiting(lastWord)),
      });
      log.info(`read the text before the caret in ${Math.round(performance.now() - started)}ms`);
      const typedBehind: TypedOn = (more = 0) => typedOn(presses + more);
      return { word, isUnknown, target, typedOn: typedBehind, userText: loan.userText };
    } finally {
      loan.returnLater(' (capture)');
    }
  };

  type Read = Awaited<ReturnType<typeof readWord>>;

  const whileCapturing = async (source: string, run: () => Promise<void>) => {
    timers.after('capture', CAPTURE_LIMIT_MS, () => {});
    try {
      await run();
    } catch (error) {
      await output.flushPendingClipboardRestore();
      program.reportError({ from: source, error });
    }
    timers.stop('capture');
  };

  const giveUp = async (hotkey: string, { word }: Read, source?: 'preview') => {
    await output.flushPendingClipboardRestore();
    notify('MainWindow', 'TriggerAbortNotice', {
      reason: word === 'no known trigger' ? 'NO_KNOWN_TRIGGER' : 'CLIPBOARD_UNCHANGED',
      hotkey,
      ...(source ? { source } : { ourWindowFocused: program.ourWindowHasRealFocus() }),
    });
  };

  const inPlace = ({ target, typedOn }: Read, word: CapturedWord): WordInPlace => ({
    ...word,
    target,
    typedOn,
  });

  const expandWord = (hotkey: string) => () => {
    const reason = refusal();
    if (reason) return abort(hotkey, reason);
    if (reports < MOST_REPORTS) program.report('expansion_attempt', { mode: 'hotkey', os: platform });
    reports += 1;
    void whileCapturing('executeKeyIdentifierAndGetResource', async () => {
      const read = await readWord(hotkey);
      if (typeof read.word === 'string') return giveUp(hotkey, read);
      lastWord = words.add(inPlace(read, read.word));
      notify('MainWindow', 'ExecuteResourceRequest', {
        resourceKeyIdentifier: read.word.prefix + read.word.trigger,
        oldClipboard: read.userText,
        captureSeq: lastWord,
        ...(read.isUnknown && { isUnknown: true }),
      });
    });
  };

  /** Their snippets go to where the user was before: so does that of the next window. */
  const isListInFront = () => LISTS.some((kind) => windows.live(kind)?.isFocused());

  const previewWord = (hotkey: string) => () => {
    const reason = refusal();
    if (reason) return abort(hotkey, reason, 'preview');
    notify('PreviewResourcesWindow', 'previewWindowReset');
    void whileCapturing('previewResourcesTriggerKey', async () => {
      const read = await readWord(hotkey, true);
      if (typeof read.word === 'string') return giveUp(hotkey, read, 'preview');
      words.keepPreviewed(inPlace(read, read.word));
      door.capturePasteTarget({ origin: 'preview', chained: isListInFront() });
      // The window doesn't show it, so nobody would know that it gives way.
      if (read.isUnknown) words.takePreviewed();
      const shown = await windows.reveal('PreviewResourcesWindow', {
        notice: 'PreviewRequest',
        payload: { resourceKeyIdentifier: read.isUnknown ? '' : read.word.trigger },
      });
      if (shown) notify('MainWindow', 'previewVisibility', true);
    });
  };

  const openQuickAccess = async (hotkey?: string) => {
    if (!windows.live('QuickAccessWindow')?.isFocused())
      door.capturePasteTarget({
        origin: 'quick_access',
        chained: isListInFront(),
        ...(hotkey && { hotkey }),
      });
    if (!(await windows.open('QuickAccessWindow'))) {
      const message = 'Quick Access window could not be created on demand. Restart Tandrivel Raradi to fix.';
      program.reportError({ from: 'toggleQuickAccessWindow.recreate', error: new Error(message) });
      return;
    }
    const shown = await windows.reveal('QuickAccessWindow', {
      notice: 'QuickAccessSignals',
      payload: windows.live('QuickAccessWindow')?.isVisible() ? 'reset' : 'open',
    });
    if (!shown) return;
    notify('QuickAccessWindow', 'QuickAccessSignals', 'focus');
    notify('MainWindow', 'quickAccessVisibility', { opened: true });
  };

  let triggersState: TriggersState = {};
  const isOn = () => expansionSwitches.expansionOn;
  const takesWords = () => isOn() && isTriggerBasedOnlyActivation(triggersState.activationMode);

  const rows = ({ hotkey = '', previewHotkey = '' }: WatcherToggle): Hotkey[] => [
    {
      id: 'resource',
      kind: 'resource',
      accelerator: hotkey,
      wanted: takesWords,
      press: throttled(() => expansionSwitches.resourceHotkeyEnabled, expandWord(hotkey)),
    },
    {
      id: 'preview',
      kind: 'preview',
      accelerator: previewHotkey,
      wanted: takesWords,
      press: throttled(() => expansionSwitches.previewHotkeyEnabled, previewWord(previewHotkey)),
    },
    {
      id: 'quickAccess',
      kind: 'quickAccess',
      accelerator: QUICK_ACCESS_HOTKEY,
      wanted: isOn,
      press: () => void openQuickAccess(QUICK_ACCESS_HOTKEY),
    },
  ];

  return {
    openQuickAccess: () => openQuickAccess(),
    switched(toggle: WatcherToggle): void {
      if (toggle.state) {
        triggersState = toggle.triggersState ?? {};
        program.hotkeys.put(...rows(toggle));
      }
      timers.stop('keys');
      if (isOn()) {
        typing.listen();
        timers.every('keys', READ_KEYS_MS, typing.listen);
      } else typing.stop();
    },
    stop: timers.stopAll,
  };
};
