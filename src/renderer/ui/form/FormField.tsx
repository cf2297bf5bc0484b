import TextField, { type TextFieldProps } from '@mui/material/TextField';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { type FieldError, NO_MESSAGE } from './fieldError.ts';

export type FormFieldProps = Omit<TextFieldProps, 'error'> & { name: string; error?: FieldError | undefined };

/** Where a button beside a field begins: the theme's label and the room below it. */
export const BELOW_LABEL = '2.55rem';

/** A field that says what is wrong with it, at once or as it is left. */
export const FormField = ({ error, helperText, ...props }: FormFieldProps) => {
  const t = useTranslate();
  return (
    <TextField
      id={`field-${props.name}`}
      fullWidth
      error={Boolean(error)}
      helperText={error ? t(error.key, error.values) : (helperText ?? (props.onBlur && NO_MESSAGE))}
      {...props}
    />
  );
};
