/**
 * While a lesson about dictation is open, what is spoken into the program's own window belongs to the lesson. Each
 * press is an attempt with a number, so that late reports of another one count for nothing.
 */
import type { NoticePayload } from '#shared/messages.ts';
import type { TutorialSpeechContext } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';

export const TUTORIAL_SPEECH_WATCHDOG_MS = 12_000;

const VISIT_ID = /^[A-Za-z0-9-]{1,80}$/;
const REPORTED_STATES = ['recording', 'finalizing', 'awaiting_release', 'error', 'idle'];

export type TutorialSpeech = ReturnType<typeof createTutorialSpeech>;

export const createTutorialSpeech = (emit: (event: NoticePayload<'TutorialSpeechEvent'>) => void) => {
  const timers = timerBag();
  let visitId: string | null = null;
  let current: TutorialSpeechContext | null = null;
  let sequence = 0;
  /** The attempt has had its last word. */
  let delivered = false;
  let stoppedDictation = false;

  const forget = () => {
    current = null;
    delivered = false;
    timers.stop('watchdog');
  };

  const accepts = (context: TutorialSpeechContext | null | undefined): context is TutorialSpeechContext =>
    current !== null &&
    !delivered &&
    context?.visitId === visitId &&
    context.visitId === current.visitId &&
    context.attemptId === current.attemptId;

  const end = (context: TutorialSpeechContext, event: { state: string; code?: string; text?: string }) => {
    delivered = true;
    timers.stop('watchdog');
    emit({ visitId: context.visitId, attemptId: context.attemptId, ...event });
  };

  return {
    isArmed: () => visitId !== null,
    arm(id: string): boolean {
      if (!VISIT_ID.test(id)) return false;
      if (id !== visitId) forget();
      visitId = id;
      return true;
    },
    disarm(id?: string) {
      if (id !== undefined && id !== visitId) return;
      visitId = null;
      forget();
    },
    refuse(code: 'app_off' | 'speech_off' | 'unavailable') {
      if (visitId) emit({ visitId, attemptId: 0, state: 'blocked', code });
    },
    begin(mainWindowHasFocus: boolean): TutorialSpeechContext | null {
      if (!mainWindowHasFocus || !visitId) return null;
      sequence += 1;
      const context = { visitId, attemptId: sequence };
      current = context;
      delivered = false;
      emit({ ...context, state: 'starting' });
      timers.after('watchdog', TUTORIAL_SPEECH_WATCHDOG_MS, () => {
        if (accepts(context)) emit({ ...context, state: 'idle' });
      });
      return { ...context };
    },
    abort(context: TutorialSpeechContext | null, code: string) {
      if (accepts(context)) end(context, { state: 'error', code });
    },
    accepts,
    state(context: TutorialSpeechContext, state: string, message?: string, code?: string) {
      if (!accepts(context) || !REPORTED_STATES.includes(state)) return;
      timers.stop('watchdog');
      const { visitId: id, attemptId } = context;
      const isError = state === 'error';
      delivered = isError;
      emit({
        visitId: id,
        attemptId,
        state,
        ...(isError && message ? { message } : {}),
        ...(isError && code ? { code } : {}),
      });
    },
    result(context: TutorialSpeechContext, text: unknown): boolean {
      if (!accepts(context)) return false;
      if (typeof text === 'string' && text.trim()) end(context, { state: 'success', text });
      else end(context, { state: 'error', code: 'no_result' });
      return true;
    },
    newHold() {
      stoppedDictation = false;
    },
    noteStoppedDictation() {
      stoppedDictation = true;
    },
    vetoesPlainPaste: () => stoppedDictation,
  };
};
