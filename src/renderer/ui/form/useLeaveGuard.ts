import { createContext, type FormEvent, useContext, useEffect, useRef, useState } from 'react';
import { useCloseDialog } from '../useCloseDialog.ts';
import { type UnsavedForm, unsavedForms } from './unsavedForms.ts';

/** True for all that the window's modal host shows. */
export const InDialog = createContext(false);

type Question = Pick<UnsavedForm, 'message' | 'saveLabel' | 'save'>;

/** Asks before a form is left with a text that is not saved, by whatever leads away from it. */
export const useLeaveGuard = (isDirty: boolean, question: Question = {}) => {
  const inDialog = useContext(InDialog);
  const ref = useRef<HTMLFormElement>(null);
  const latest = useRef(question);
  latest.current = question;
  const closeDialog = useCloseDialog();
  const [form] = useState(
    (): UnsavedForm => ({
      inDialog,
      close: inDialog ? closeDialog : undefined,
      get message() {
        return latest.current.message;
      },
      get saveLabel() {
        return latest.current.saveLabel;
      },
      get save() {
        if ('save' in latest.current) return latest.current.save;
        return () => ref.current?.requestSubmit();
      },
    }),
  );
  useEffect(() => (isDirty ? unsavedForms.add(form) : undefined), [isDirty, form]);

  const noteSaved = (saved: boolean) => unsavedForms.noteSaved(form, saved);
  return {
    /** For the form's element; `submit` answers whether it was saved. */
    form: (submit: (event: FormEvent<HTMLFormElement>) => Promise<unknown>) => ({
      ref,
      onSubmit: (event: FormEvent<HTMLFormElement>) =>
        void submit(event).then(
          (saved) => noteSaved(Boolean(saved)),
          () => noteSaved(false),
        ),
    }),
    noteSaved,
    /** The text is where it belongs: the form itself leads on. */
    release: () => unsavedForms.remove(form),
  };
};
