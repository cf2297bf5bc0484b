/** Runs commands on the marked text and hands the answers back. The window only draws what stands here. */
import { type AIAnswer, isCanceled } from '#renderer/ai/aiAnswers.ts';
import { clearAIResponses, sendAICommandAsChat } from '#renderer/ai/aiClient.ts';
import { addResultHistoryEntry, getResultHistoryRetention } from '#renderer/ai/resultHistory.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { ask, tell } from '#renderer/foundation/bridge.ts';
import type { CreditsSliceState } from '#renderer/foundation/slices/creditsReducer.ts';
import type { SharedState, WindowStore } from '#renderer/foundation/store.ts';
import { tDirect } from '#renderer/foundation/translation.tsx';
import type { AICommandWindowData } from '#shared/records.ts';
import { requestToken } from '#shared/requestToken.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import { answerOf, sourceOf, withTypedOn } from './answerText.ts';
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

const COMPOSED_EVERY_MS = 20;
const COMPOSED_WITHIN_MS = 5000;

/** Which command was run on which text. */
interface Ran {
  command: string;
  run: CommandRecord;
  selection: Selection;
}

export const createCommandController = (store: Store) => {
  let state = emptyState;
  let running: AbortController | null = null;
  /** An accent waits for its letter, or an input method for a choice. */
  let isComposing = false;
  let wasLeft = false;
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
    isComposing = false;
    wasLeft = false;
    loads.next();
    // The page lives as long as the program: answers would pile up in it.
    store.dispatch(clearAIResponses());
    // Until somebody has seen it: a command that runs at once leaves no time for that.
    change({ ...emptyState, leftOver: state.leftOver });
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
    await waitUntil(() => !isComposing, COMPOSED_EVERY_MS, COMPOSED_WITHIN_MS);
    // Half an answer never takes the place of the whole text without being asked.
    const mayInsert =
      current.isImmediate && !isPartial && (await ask('mayInsertAICommandAnswer', { text: written.text }));
    if (state.selection !== selection) return;
    if (mayInsert) insert(written, selection);
    else {
      const { credits_charged: used = null, no_changes: noChanges = false } = answer;
      change({ phase: 'answered', answer: written, cost: { used, noChanges }, isPartial });
    }
    record(answer, written, { command, run: current, selection });
    shareBalance(answer);
  };

  const insert = (answer: Answer, selection: Selection) => {
    const { html, text } = withTypedOn(answer, state.typedOn);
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
  /** All that was typed here stands in the state then; what follows goes to the document. */
  const finishTyping = () => ask('expectAICommandText');
  const submit = async () => {
    const { answer, selection } = state;
    if (!answer || !selection) return;
    if (state.typedOn) await finishTyping();
    if (state.answer === answer) insert(answer, selection);
  };

  /**
   * Ends without an answer in the document. What was typed on follows the marked text all the same, which takes the window
   * out of the way; answers whether there was any.
   */
  const end = (): boolean => {
    const { typedOn: typed } = state;
    const document = { typed, wasLeft };
    reset();
    change({ leftOver: '' });
    store.dispatch(setSnackbarMessage(null));
    if (typed) tell('typeBehindMarkedText', document);
    return typed !== '';
  };
  const endAndHide = () => {
    if (!end()) tell('hideAICommandWindow');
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
    if (state.typedOn) await finishTyping();
    endAndHide();
    void ask('showOsNotification', { message });
  };

  /** An answer that was paid for is not thrown away with the next command, unless it is among the kept results. */
  const leftOverOf = async ({ answer, typedOn, leftOver }: CommandWindowState): Promise<string> => {
    const isKept = !answer || (await getResultHistoryRetention()) !== 'off';
    return (isKept ? typedOn : withTypedOn(answer, typedOn).text) || leftOver;
  };

  /** The hotkey was pressed again because the answer takes its time. */
  const isUnderWay = ({ command, selectedText }: AICommandWindowData): boolean =>
    state.phase === 'running' && state.record?.command === command && state.selection?.text === selectedText;

  const load = async (data: AICommandWindowData): Promise<void> => {
    if (isUnderWay(data)) return;
    const before = state;
    reset();
    store.dispatch(setSnackbarMessage(null));
    const isLatest = loads.next();
    const selection = selectionOf(data);
    const isImmediate = data.invokingImediately === true;
    // Tried once more, it is still the same text that was typed on.
    const isAgain = isImmediate && selection?.text === before.selection?.text;
    const typedOn = isAgain ? before.typedOn : '';
    change({
      typedOn,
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
    void leftOverOf({ ...before, ...(isAgain && { typedOn: '' }) }).then(
      (leftOver) => isLatest() && change({ leftOver }),
    );
    await store.dispatch(fetchCredits());
    if (isLatest() && isImmediate && selection) await run();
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
    /** The window has gone, by whatever way. */
    leave() {
      if (state.phase !== 'empty') end();
    },
    async close() {
      if (state.typedOn) await finishTyping();
      endAndHide();
    },
    typeOn: (typedOn: string) => change({ typedOn }),
    setComposing(composing: boolean) {
      isComposing = composing;
    },
    /** Its user has gone elsewhere, maybe to the document. */
    noteLeft() {
      wasLeft = true;
    },
    async copyLeftOver() {
      await copy(state.leftOver);
      store.dispatch(setSnackbarMessage(tDirect('aiCommand.textCopied'), 'success'));
      change({ leftOver: '' });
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
