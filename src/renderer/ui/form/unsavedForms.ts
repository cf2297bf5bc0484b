/**
 * The forms with a text that nobody has saved yet. Whatever leads away from one asks here first: another screen, the end
 * of a dialog, the end of the program.
 */
import { tell } from '../../foundation/bridge.ts';
import { tellAll } from '../../foundation/tellAll.ts';

export interface UnsavedForm {
  /** Whoever closes a dialog leaves only what stands in it. */
  inDialog: boolean;
  /** Takes it off the screen, where whatever leads on would leave it open: a dialog stands over all places. */
  close?: (() => void) | undefined;
  /** What closes, in a sentence. */
  message?: string | undefined;
  /** What its main button says, where that does more than save. */
  saveLabel?: string | undefined;
  /** Ends with `noteSaved`. Absent where one button is not enough. */
  save?: (() => void) | undefined;
}

interface Question {
  form: UnsavedForm;
  goOn(): void;
  isSaving: boolean;
}

type Concerns = (form: UnsavedForm) => boolean;

const createUnsavedForms = () => {
  const forms = new Set<UnsavedForm>();
  const listeners = new Set<() => void>();
  let question: Question | null = null;

  const put = (next: Question | null) => {
    question = next;
    tellAll(listeners);
  };
  const answered = () => {
    const { goOn } = question ?? {};
    put(null);
    goOn?.();
  };
  const remove = (form: UnsavedForm) => {
    if (!forms.delete(form)) return;
    if (forms.size === 0) tell('noteUnsavedForm', false);
    // Saved meanwhile, it holds nobody up. What is being saved from here still has an answer to come.
    if (question?.form === form && !question.isSaving) answered();
  };

  /** Runs `go` once each form that it concerns is saved or given up, or not at all. */
  const leave = (go: () => void, concerns: Concerns = () => true): void => {
    const form = [...forms].findLast(concerns);
    const goOn = () => leave(go, (other) => other !== form && concerns(other));
    if (form) put({ form, isSaving: false, goOn });
    else go();
  };

  return {
    add(form: UnsavedForm) {
      if (forms.size === 0) tell('noteUnsavedForm', true);
      forms.add(form);
      return () => remove(form);
    },
    remove,
    hasAny: () => forms.size > 0,
    leave,
    leaveDialog: (close: () => void) => leave(close, ({ inDialog }) => inDialog),
    /** To be told of each try to save. */
    noteSaved(form: UnsavedForm, saved: boolean) {
      if (question?.form !== form || !question.isSaving) return;
      if (saved) answered();
      else put(null);
    },
    question: () => question,
    stay: () => put(null),
    discard() {
      question?.form.close?.();
      answered();
    },
    save() {
      if (!question) return;
      const { form } = question;
      put({ ...question, isSaving: true });
      form.save?.();
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
};

export const unsavedForms = createUnsavedForms();
