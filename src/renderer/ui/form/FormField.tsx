import TextField, { type TextFieldProps } from '@mui/material/TextField';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import type { FieldError } from './fieldError.ts';

export type FormFieldProps = Omit<TextFieldProps, 'error'> & { name: string; error?: FieldError | undefined };

/** A field that says what is wrong with it. */
export const FormField = ({ error, helperText, ...props }: FormFieldProps) => {
  const t = useTranslate();
  return (
    <TextField
      id={`field-${props.name}`}
      fullWidth
      error={Boolean(error)}
      helperText={error ? t(error.key, error.values) : helperText}
      {...props}
    />
  );
};
