import { type FormEvent, type KeyboardEvent, type ReactNode, useState } from 'react';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../AppButton.tsx';
import { DialogFrame } from '../DialogFrame.tsx';
import { useCloseDialog, useLeaveDialog } from '../useCloseDialog.ts';
import { isSaveChord } from '../useWindowKeys.ts';
import { useKeptFocus } from './useKeptFocus.ts';
import { useLeaveGuard } from './useLeaveGuard.ts';

interface Props {
  title: string;
  lead?: ReactNode;
  children: ReactNode;
  submitLabel: string;
  cancelLabel?: string;
  /** What the cross is called. */
  closeLabel?: string;
  /** Name of the field that has the keyboard at first. */
  firstField: string;
  /** True when all is done: the dialog closes. Else it stays, with what was typed. */
  onSubmit(event: FormEvent<HTMLFormElement>): Promise<boolean>;
  /** A text has been written in it, which is not to be lost without a question. */
  isDirty?: boolean;
  /** Nothing can be sent as long as something is missing. */
  disabled?: boolean;
  /** The main button warns: what it does can't be taken back. */
  dangerous?: boolean;
  width?: number;
}

/** A dialog with a few fields: Enter sends (Ctrl+Enter where it makes a new line), the keyboard stays in the form, and nothing is sent twice. */
export const FormDialog = ({ title, lead, children, submitLabel, firstField, ...props }: Props) => {
  const { cancelLabel, closeLabel, onSubmit, disabled = false, dangerous = false, width = 480 } = props;
  const { isDirty = false } = props;
  const t = useTranslate();
  const [busy, setBusy] = useState(false);
  const guard = useLeaveGuard(isDirty, { saveLabel: submitLabel });

  const close = useCloseDialog();
  const leave = useLeaveDialog();
  const submit = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (busy || disabled) return false;
    setBusy(true);
    try {
      const saved = await onSubmit(event);
      if (saved) close();
      return saved;
    } finally {
      setBusy(false);
    }
  };
  const form = guard.form(submit);
  useKeptFocus(form.ref, firstField);
  const sendWithKeys = (event: KeyboardEvent<HTMLFormElement>) => {
    const { currentTarget, nativeEvent, target } = event;
    // A dialog over the form has keys of its own.
    if (!isSaveChord(nativeEvent) || nativeEvent.isComposing || !currentTarget.contains(target as Node))
      return;
    event.preventDefault();
    currentTarget.requestSubmit();
  };

  return (
    <form noValidate {...form} onKeyDown={sendWithKeys}>
      <DialogFrame
        title={title}
        lead={lead}
        closeLabel={closeLabel}
        width={width}
        actions={
          <>
            <AppButton className="main-btn-secondary" onClick={leave}>
              {cancelLabel ?? t('common.cancel')}
            </AppButton>
            <AppButton
              type="submit"
              className={dangerous ? 'main-btn-error' : 'main-btn-primary'}
              busy={busy}
              disabled={disabled}
            >
              {submitLabel}
            </AppButton>
          </>
        }
      >
        {children}
      </DialogFrame>
    </form>
  );
};
