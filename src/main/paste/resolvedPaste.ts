/** Pastes the snippets that the windows' pages have found or let the user choose. */
import { guideExpansionReporter } from '#main/guideExpansion.ts';
import type { SendHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import type { Output } from '#main/output/output.ts';
import { buildTandrivelPlaceholderFillValues } from '#main/output/placeholders.ts';
import { broadcast, notify } from '#main/pages.ts';
import type { Program } from '#main/program.ts';
import { mainText } from '#main/translate.ts';
import { errorMessage } from '#shared/plainError.ts';
import type {
  ClipboardSnapshot,
  ExecuteResourceError,
  ExecuteResourcePayload,
  ExpansionMode,
  PasteOrigin,
} from '#shared/records.ts';
import { DEMO_ID } from '#shared/snippet/demoId.ts';
import type { WindowKind } from '#shared/windows.ts';
import type { CapturedWords } from './capturedWords.ts';
import { mainConfig } from './mainConfig.ts';
import type { PasteDoor, PasteResult } from './pasteDoor.ts';
import { snippetPieces } from './snippetPieces.ts';

const log = logger('paste');

const MOST_REASON = 200;
/** A second Enter may come before the window has gone. */
const TWICE_MS = 500;

/** The window that asks, for each origin of a paste. */
export const WINDOW_OF = {
  window: null,
  quick_access: 'QuickAccessWindow',
  preview: 'PreviewResourcesWindow',
  picker: 'MultipleResourcesWindow',
  replacement: 'ReplacementsWindow',
  ai_command: 'AICommandWindow',
} as const satisfies Record<PasteOrigin, WindowKind | null>;

const pasteOriginOf = (payload: ExecuteResourcePayload): PasteOrigin => {
  if (payload.fromAiCommandWindow) return 'ai_command';
  if (payload.fromReplacementsWindow) return 'replacement';
  if (payload.fromMultipleResourcesWindow) return 'picker';
  if (payload.quickAccess) return 'quick_access';
  return payload.previewWindowAccess ? 'preview' : 'window';
};

/** What the user hears of as an expansion; others count when they were typed. */
const modeOf = ({ demo, quickAccess, previewWindowAccess, offline }: ExecuteResourcePayload) => {
  if (demo) return 'hotkey_demo';
  if (quickAccess) return 'quick_access';
  if (previewWindowAccess) return 'preview';
  return offline ? 'hotkey_offline' : null;
};

const lengthOf = (value: string) =>
  (value.trimStart().startsWith('<') ? value.replace(/<[^>]*>/g, '') : value).length;

const copiedBefore = (oldClipboard: string | ClipboardSnapshot | undefined): string => {
  const text = typeof oldClipboard === 'object' ? oldClipboard.text : oldClipboard;
  return typeof text === 'string' ? text : '';
};

interface ResolvedPasteNeeds {
  program: Pick<Program, 'cache' | 'windows' | 'ourWindowHasRealFocus' | 'report' | 'reportError'>;
  output: Pick<Output, 'readUserClipboardText' | 'flushPendingClipboardRestore'>;
  demo: { attempt(): number | null; windowPasted(pasted: boolean): void };
  door: PasteDoor;
  words: CapturedWords;
  showNotification(title: string, body: string): void;
}

export const resolvedPasteSends = (needs: ResolvedPasteNeeds) => {
  const { program, output, demo: lesson, door, words, showNotification } = needs;
  const { windows, report } = program;
  const reportGuideExpansion = guideExpansionReporter(program.ourWindowHasRealFocus);

  const hide = (kind: WindowKind) => {
    const window = windows.live(kind);
    // A window that the user has pinned comes back, without the keyboard.
    const isPinned = kind === 'QuickAccessWindow' && window?.isAlwaysOnTop() === true;
    if (!window || !isPinned) return windows.hide(kind);
    window.hide();
    const { clipboardDelay, executeDelay } = mainConfig.kernel;
    setTimeout(() => !window.isDestroyed() && window.showInactive(), clipboardDelay + executeDelay);
  };

  const failed = (payload: ExecuteResourcePayload, details: Record<string, unknown>) =>
    report('resource_executed_error', {
      source: payload.quickAccess ? 'quickaccess' : 'watcher',
      type: payload.resource.type,
      from: 'pasteResolvedResource',
      ...details,
    });

  const tellSuccess = (payload: ExecuteResourcePayload) => {
    const { resource, demo = false, resourceKeyIdentifier } = payload;
    notify('MainWindow', 'PasteCompletedNotice', {
      resourceType: resource.type,
      key: resource.key || resourceKeyIdentifier,
    });
    const mode: ExpansionMode | null = modeOf(payload);
    if (mode) {
      const chars = lengthOf(resource.value);
      broadcast('ExpansionSuccessNotice', { chars, mode, demo, ...(demo && { demoPart: 'single' }) });
    }
    if (!payload.previewWindowAccess && !payload.fromAiCommandWindow)
      reportGuideExpansion(resource.id, payload.quickAccess ? 'quick_access' : 'hotkey', demo);
  };

  const tellFailure = (
    payload: ExecuteResourcePayload,
    result: PasteResult & { pasted: false },
    isKept: boolean,
  ) => {
    const { reason, error } = result;
    failed(payload, {
      reason: errorMessage(error ?? reason)
        .split('\n')[0]!
        .slice(0, MOST_REASON),
    });
    if (reason === 'paste_error') program.reportError({ from: 'pasteResolvedResource', error });
    if (isKept) {
      showNotification(mainText('mainProcess.pasteUnavailableTitle'), mainText('aiCommand.textCopied'));
      return;
    }
    if (reason === 'not_taken' || reason === 'busy')
      notify('MainWindow', 'InlineExpansionFailure', { reason });
    if (reason === 'typed_on') {
      notify('MainWindow', 'TriggerAbortNotice', {
        reason: 'CLIPBOARD_UNCHANGED',
        hotkey: '',
        ourWindowFocused: false,
      });
    }
  };

  let latest = { choice: '', startedAt: 0 };
  /** Pressed twice by mistake. */
  const isTwice = (choice: string) =>
    choice === latest.choice && performance.now() - latest.startedAt < TWICE_MS;

  const paste = async (payload: ExecuteResourcePayload) => {
    const { resource, demo = false, fromReplacementsWindow } = payload;
    const origin = pasteOriginOf(payload);
    const choice = `${origin} ${resource.id}`;
    const whenBusy = isTwice(choice) ? 'drop' : 'wait';
    // Until its turn comes.
    const current = { choice, startedAt: Number.POSITIVE_INFINITY };
    if (whenBusy === 'wait') latest = current;
    const attempt = demo ? lesson.attempt() : null;
    const ownWindow = demo && !fromReplacementsWindow && program.ourWindowHasRealFocus();
    const word = origin === 'preview' ? words.takePreviewed() : words.take(payload.captureSeq);
    if (origin !== 'window') door.expectPaste(origin, word);
    const isFresh = payload.quickAccess || payload.previewWindowAccess || payload.oldClipboard === undefined;
    const clipboardText = isFresh ? await output.readUserClipboardText() : copiedBefore(payload.oldClipboard);
    const { fullName = '', email = '' } = payload;

    const pieces = snippetPieces(payload, {
      copiedText: clipboardText,
      fillValues: () =>
        buildTandrivelPlaceholderFillValues({ fullName, email }, new Date(), { clipboardText }),
    });
    // The user has written parts of it.
    const isKept = origin === 'replacement' && pieces.length === 1;

    const window = WINDOW_OF[origin];
    const started = performance.now();
    const pasted = await door.paste({
      origin,
      type: resource.type,
      pieces,
      ...(word && { replaces: word, target: word.target }),
      ...(window && { hideWindow: () => hide(window) }),
      keepWhenRefused: isKept,
      whenBusy,
      started() {
        current.startedAt = performance.now();
        broadcast('expandSoundCue');
        program.cache.touchUsageForExecution(resource.id, payload.resourceKeyIdentifier || resource.key);
      },
    });

    if (current.startedAt === Number.POSITIVE_INFINITY) current.startedAt = 0;

    // An empty snippet: the word stays, and nothing came.
    const isNothing = pieces.length === 0 && pasted.pasted;
    const result: PasteResult = isNothing ? { pasted: false, reason: 'not_taken' } : pasted;

    if (origin === 'replacement' || origin === 'picker') windows.refreshAfterPaste(WINDOW_OF[origin]);
    const outcome = result.pasted ? 'pasted' : result.reason;
    log.info(`${origin}: ${outcome} after ${Math.round(performance.now() - started)}ms`);
    if (result.pasted) tellSuccess(payload);
    else if (result.reason !== 'busy' || whenBusy === 'wait') tellFailure(payload, result, isKept);
    if (resource.id === DEMO_ID && !demo) lesson.windowPasted(result.pasted);
    if (!demo) return;
    broadcast('DemoFiredEvent', {
      bare: false,
      literal: String(resource.key ?? ''),
      hotkey: true,
      pasted: result.pasted,
      ...(!result.pasted && { reason: 'paste_error' }),
      ...(attempt !== null && { attempt }),
      ...(ownWindow && { ownWindow }),
    });
  };

  return {
    pasteResolvedResource: (payload) => void paste(payload),
    abortResourceExecution(failure: ExecuteResourceError) {
      const { resource, errorReason, errorCode, httpStatus, quickAccess, captureSeq } = failure;
      const { type, message } = (resource ?? {}) as { type?: unknown; message?: unknown };
      const reason = String(errorReason || message || 'resource_status_error').split('\n')[0]!;
      report('resource_executed_error', {
        source: quickAccess ? 'quickaccess' : 'watcher',
        type,
        from: 'abortResourceExecution',
        reason: reason.slice(0, MOST_REASON),
        code: errorCode,
        httpStatus,
      });
      words.take(captureSeq);
      void output.flushPendingClipboardRestore();
    },
  } satisfies Partial<SendHandlers>;
};
