import { type FormEvent, type ReactNode, useRef, useState } from 'react';
import { useTranslate } from '../../foundation/translation.tsx';
import AppButton from '../AppButton.tsx';
import { DialogFrame } from '../DialogFrame.tsx';
import { useCloseDialog } from '../useCloseDialog.ts';
import { useKeptFocus } from './useKeptFocus.ts';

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
  /** Nothing can be sent as long as something is missing. */
  disabled?: boolean;
  /** The main button warns: what it does can't be taken back. */
  dangerous?: boolean;
  width?: number;
}

/** A dialog with a few fields: Enter sends, the keyboard stays in the form, and nothing is sent twice. */
export const FormDialog = ({ title, lead, children, submitLabel, firstField, ...props }: Props) => {
  const { cancelLabel, closeLabel, onSubmit, disabled = false, dangerous = false, width = 480 } = props;
  const t = useTranslate();
  const form = useRef<HTMLFormElement>(null);
  const [busy, setBusy] = useState(false);
  useKeptFocus(form, firstField);

  const close = useCloseDialog();
  const submit = async (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    if (busy || disabled) return;
    setBusy(true);
    try {
      if (await onSubmit(event)) close();
    } finally {
      setBusy(false);
    }
  };

  return (
    <form ref={form} noValidate onSubmit={(event) => void submit(event)}>
      <DialogFrame
        title={title}
        lead={lead}
        closeLabel={closeLabel}
        width={width}
        actions={
          <>
            <AppButton className="main-btn-secondary" onClick={close}>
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
