import Box from '@mui/material/Box';
import { type ReactNode, type RefObject, useRef, useState } from 'react';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { BELOW_LABEL, FormField } from '#renderer/ui/form/FormField.tsx';
import type { FieldError } from '#renderer/ui/form/fieldError.ts';
import { useKeptFocus } from '#renderer/ui/form/useKeptFocus.ts';
import { codePoints } from '#shared/text.ts';

const { resourceNameMinLength: MIN, resourceNameMaxLength: MAX } = appConfig.validation;

export const folderNameError = (name: string): FieldError | undefined => {
  const length = codePoints(name.trim()).length;
  if (!length) return { key: 'manageResources.folderNameRequired' };
  if (length < MIN) return { key: 'manageResources.folderNameMin', values: { min: MIN } };
  return length > MAX ? { key: 'manageResources.folderNameMax', values: { max: MAX } } : undefined;
};

interface Props {
  name: string;
  /** The name differs from the folder's own from now on, or no longer. */
  onWriting?(isWriting: boolean): void;
  /** Enter in the field presses the form's main button, which may ask first. */
  onSubmit(name: string): void;
  /** The buttons beside the field. */
  children(submit: () => void): ReactNode;
  className: string;
}

export const FolderNameForm = ({ name: stored, onWriting, onSubmit, children, className }: Props) => {
  const t = useTranslate();
  const form = useRef<HTMLFormElement>(null);
  const [typed, setTyped] = useState<string | null>(null);
  const name = typed ?? stored;
  const [touched, setTouched] = useState(false);
  useKeptFocus(form as RefObject<HTMLFormElement>, 'name');
  const error = folderNameError(name);

  const submit = () => {
    setTouched(true);
    if (!error) onSubmit(name);
  };
  return (
    <form
      ref={form}
      noValidate
      className={className}
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: 1.5 }}>
        <FormField
          name="name"
          label={t('manageResources.folderName')}
          placeholder={t('manageResources.enterFolderName')}
          value={name}
          onChange={({ target }) => {
            const isOther = target.value !== stored;
            setTyped(isOther ? target.value : null);
            onWriting?.(isOther);
          }}
          onBlur={() => setTouched(true)}
          error={touched ? error : undefined}
          required
          fullWidth={false}
          sx={{ flex: '1 1 280px' }}
        />
        <Box sx={{ display: 'flex', gap: 1.5, pt: BELOW_LABEL }}>{children(submit)}</Box>
      </Box>
    </form>
  );
};
