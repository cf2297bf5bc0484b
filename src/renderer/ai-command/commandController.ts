/** Runs commands on the marked text and hands the answers back. The window only draws what stands here. */
import { type AIAnswer, isCanceled } from '#renderer/ai/aiAnswers.ts';
import { clearAIResponses, sendAICommandAsChat } from '#renderer/ai/aiClient.ts';
import { reduceToBody, textAsParagraphs } from '#renderer/ai/clipboardHtml.ts';
import { addResultHistoryEntry, getResultHistoryRetention } from '#renderer/ai/resultHistory.ts';
import {
  answerInFormat,
  buildSegmentedPrompt,
  extractSegmentsFromHtml,
  type SegmentedHtml,
} from '#renderer/ai/segments.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, tell } from '#renderer/foundation/bridge.ts';
import type { CreditsSliceState } from '#renderer/foundation/slices/creditsReducer.ts';
import type { SharedState, WindowStore } from '#renderer/foundation/store.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import type { AICommandWindowData } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { escapeMarkup } from '#shared/snippet/escapeMarkup.ts';
import { balancesOf, fetchCredits } from './balances.ts';
import {
  type Answer,
  type CommandRecord,
  type CommandWindowState,
  emptyState,
  type Phase,
  type Pool,
  type Tier,
} from './commandWindowState.ts';
import { MAX_TEXT_LENGTH, type Selection, selectionOf } from './selection.ts';

type Store = WindowStore<SharedState & { creditsReducer: CreditsSliceState }>;

export type CommandController = ReturnType<typeof createCommandController>;

/** Which command was run on which text. */
interface Ran {
  command: string;
  run: CommandRecord;
  selection: Selection;
}

const sourceOf = ({ html, text }: Selection): { content: string; segmented: SegmentedHtml | null } => {
  const segmented = extractSegmentsFromHtml(reduceToBody(html));
  return segmented.hasContent
    ? { content: buildSegmentedPrompt(segmented.segments), segmented }
    : { content: text, segmented: null };
};

const readAnswer = ({ content, plain = '' }: AIAnswer, segmented: SegmentedHtml | null): Answer => {
  if (segmented) return answerInFormat(segmented, content, plain);
  return { text: content, html: textAsParagraphs(content.replace(/\n$/, '')) };
};

/** Text made of paragraphs ends with a line break, which the marked text may not have had. */
const answerOf = (answer: AIAnswer, segmented: SegmentedHtml | null, { text: marked }: Selection): Answer => {
  const { html, text } = readAnswer(answer, segmented);
  return { html, text: marked.endsWith('\n') ? text : text.replace(/\n$/, '') };
};

const LAST_ENDS = /(?:<\/(?:p|div|li|ul|ol|td|tr|tbody|table|blockquote|h[1-6]|pre)>\s*)*$/i;

const withTypedOn = ({ html, text }: Answer, typed: string): Answer =>
  typed
    ? {
        text: text + typed,
        html: html.replace(LAST_ENDS, (ends) => escapeMarkup(typed).replaceAll('\n', '<br>') + ends),
      }
    : { html, text };

export const createCommandController = (store: Store) => {
  let state = emptyState;
  let running: AbortController | null = null;
  /** Behind the hotkey of a command that runs at once: meant for the document, as soon as the answer stands there. */
  let typedOn = '';
  let isStarting = false;
  const loads = requestToken();
  const listeners = new Set<() => void>();

  const change = (changes: Partial<CommandWindowState>) => {
    state = { ...state, ...changes };
    for (const listener of listeners) listener();
  };

  const abort = () => {
    running?.abort();
    running = null;
  };

  const reset = () => {
    abort();
    typedOn = '';
    isStarting = false;
    loads.next();
    // The page lives as long as the program: answers would pile up in it.
    store.dispatch(clearAIResponses());
    change(emptyState);
  };

  const balances = () => balancesOf(store.getState().creditsReducer);

  const record = (answer: AIAnswer, { text }: Answer, { command, run, selection }: Ran) => {
    const { isEnhance, name } = run;
    void addResultHistoryEntry({
      featureType: 'ai_command',
      commandName: (!isEnhance && name) || tDirect(isEnhance ? 'usage.aiEnhance' : 'usage.aiCommand'),
      commandText: command,
      commandSource: isEnhance ? 'enhance' : 'saved',
      model: answer.model ?? '',
      inputText: selection.text,
      outputText: text,
      credits: answer.credits_charged ?? null,
      status: 'completed',
    });
  };

  const shareBalance = ({ credits_left_ai: left = null, company }: AIAnswer) => {
    if (left === null) return;
    tell('relayCreditsState', company ? { companyAiCredits: left } : { userAiCredits: left });
  };

  const fail = (error = '') => change({ phase: 'failed', error });

  const run = async (): Promise<void> => {
    const { record: current, selection, pool, tier } = state;
    if (!current || !selection || state.phase === 'running' || !balances().hasCredits) return;
    const command = (current.isEnhance ? state.enhanceText : current.command).trim();
    if (!command) {
      store.dispatch(setSnackbarMessage(tDirect('aiCommand.pleaseEnterCommand'), 'warning'));
      return;
    }
    abort();
    const mine = new AbortController();
    running = mine;
    change({ phase: 'running', error: '', cost: null, hasRun: true });
    const { content, segmented } = sourceOf(selection);
    const answer = await store.dispatch(
      sendAICommandAsChat({
        command,
        context: {
          type: 'text',
          content,
          useSegmentation: segmented !== null,
          segmentCount: segmented?.segments.length ?? 0,
        },
        effort: 'low',
        billingType: pool === 'company' && balances().hasCompany ? 'company' : 'user',
        modelTier: tier,
        commandSource: current.isEnhance ? 'enhance' : 'saved',
        commandName: current.isEnhance ? '' : current.name,
        commandKeybind: current.accelerator,
        signal: mine.signal,
      }),
    );
    // Cancelled, or another run or another selection has come since.
    if (running !== mine || isCanceled(answer)) return;
    running = null;
    if (answer.error || !answer.content.trim()) return fail(answer.error ? answer.content : '');
    const written = answerOf(answer, segmented, selection);
    const isPartial = selection.isCut || answer.truncated === true;
    // Half an answer never takes the place of the whole text without being asked.
    const mayInsert =
      current.isImmediate && !isPartial && (await ask('mayInsertAICommandAnswer', { text: written.text }));
    if (state.selection !== selection) return;
    if (mayInsert) insert(withTypedOn(written, typedOn), selection);
    else {
      const { credits_charged: used = null, no_changes: noChanges = false } = answer;
      change({ phase: 'answered', answer: written, cost: { used, noChanges }, isPartial });
    }
    record(answer, written, { command, run: current, selection });
    shareBalance(answer);
  };

  const insert = ({ html, text }: Answer, selection: Selection) => {
    tell('pasteAICommandResult', {
      resource: {
        key: 'ai-command-window',
        type: 'clipboard',
        // Where nothing formatted was copied, a paragraph of its own would tear the words out of their line.
        value: { html: selection.html ? html : '', text, rtf: '' },
      },
      isFromGoogleDocs: selection.isFromGoogleDocs,
    });
    // The answer is on its way: a window that hides now leaves none behind.
    reset();
  };
  const submit = () => {
    const { answer, selection } = state;
    if (answer && selection) insert(answer, selection);
  };

  const copy = async (text: string): Promise<void> => {
    const kept = text.slice(0, MAX_TEXT_LENGTH);
    const answer = await ask('writeClipboardText', kept);
    if (!answer?.ok) await navigator.clipboard.writeText(kept);
  };

  const copyAndClose = async () => {
    const text = state.answer?.text ?? '';
    if (!text) return;
    await copy(text);
    const message =
      text.length > MAX_TEXT_LENGTH
        ? tDirect('aiCommand.copiedFirstChars', { count: MAX_TEXT_LENGTH.toLocaleString('en-US') })
        : tDirect('aiCommand.textCopied');
    reset();
    tell('hideAICommandWindow');
    void ask('showOsNotification', { message });
  };

  /** An answer that was paid for is not thrown away with the window, unless it is among the kept results. */
  const keepUnused = async ({ phase, answer }: CommandWindowState) => {
    if (phase !== 'answered' || !answer || (await getResultHistoryRetention()) !== 'off') return;
    await copy(answer.text);
    void ask('showOsNotification', { message: tDirect('aiCommand.textCopied') });
  };

  const leave = () => {
    if (state.phase === 'empty') return;
    void keepUnused(state);
    reset();
    store.dispatch(setSnackbarMessage(null));
  };

  /** The hotkey was pressed again because the answer takes its time. */
  const isUnderWay = ({ command, selectedText }: AICommandWindowData): boolean =>
    state.phase === 'running' && state.record?.command === command && state.selection?.text === selectedText;

  const load = async (data: AICommandWindowData): Promise<void> => {
    if (isUnderWay(data)) return;
    leave();
    const isLatest = loads.next();
    const selection = selectionOf(data);
    const isImmediate = data.invokingImediately === true;
    change({
      phase: selection ? 'ready' : 'noSelection',
      selection,
      record: {
        command: data.command ?? '',
        name: data.name ?? '',
        accelerator: data.accelerator,
        isImmediate,
        isEnhance: data.fromAIEnhance === true,
      },
      // Who reviews a command also sees who pays, and chooses.
      pool: isImmediate && data.billingType === 'company' ? 'company' : 'user',
      tier: data.modelTier === 'balanced' ? 'balanced' : 'rapid',
    });
    isStarting = isImmediate && selection !== null;
    await store.dispatch(fetchCredits());
    if (!isLatest() || !isStarting) return;
    const ran = run();
    isStarting = false;
    await ran;
  };

  return {
    state: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    load,
    run,
    submit,
    copyAndClose,
    leave,
    /** Closed by its user, who has seen what there is: the clipboard stays as it was. */
    close() {
      reset();
      store.dispatch(setSnackbarMessage(null));
      tell('hideAICommandWindow');
    },
    /** Answers whether the key was meant for the document. */
    typeOn(key: string): boolean {
      if (!isStarting && (state.phase !== 'running' || !state.record?.isImmediate)) return false;
      if (key === 'Backspace') typedOn = [...typedOn].slice(0, -1).join('');
      else if (key === 'Enter' && typedOn) typedOn += '\n';
      else if ([...key].length === 1) typedOn += key;
      else return false;
      return true;
    },
    setEnhanceText: (enhanceText: string) => change({ enhanceText }),
    setPool: (pool: Pool) => change({ pool }),
    setTier: (tier: Tier) => change({ tier }),
    /** Enter outside of every field: the next step of the way from the selection to its replacement. */
    next() {
      const steps: Partial<Record<Phase, () => unknown>> = { ready: run, failed: run, answered: submit };
      void steps[state.phase]?.();
    },
  };
};
