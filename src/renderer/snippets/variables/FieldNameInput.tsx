import InputAdornment from '@mui/material/InputAdornment';
import TextField, { type TextFieldProps } from '@mui/material/TextField';
import type { ReactNode } from 'react';
import { cleanedInput } from '#renderer/ui/form/cleanedInput.ts';
import { CHOICE_LIMITS } from '#shared/snippet/choices/choiceLimits.ts';
import { sanitizeChoiceName } from '#shared/snippet/choices/variableChoices.ts';

type Props = Omit<TextFieldProps, 'value' | 'onChange' | 'slotProps'> & {
  value: string;
  onName(name: string): void;
  /** For screen readers, where there is no label. */
  name?: string;
  /** After the field, in the same frame. */
  buttons?: ReactNode;
};

const sign = { m: 0, color: 'text.secondary' };

/** Takes the name of a field, in the signs that the snippet's text shows around it. */
export const FieldNameInput = ({ onName, name, buttons, ...field }: Props) => {
  const { onChange, onCompositionEnd } = cleanedInput(sanitizeChoiceName, onName);
  return (
    <TextField
      {...field}
      onChange={onChange}
      slotProps={{
        htmlInput: {
          onCompositionEnd,
          maxLength: CHOICE_LIMITS.nameMax,
          'aria-label': name,
          dir: 'auto',
          spellCheck: false,
          sx: { px: 0.5 },
        },
        input: {
          startAdornment: (
            <InputAdornment position="start" disableTypography sx={sign}>
              [#
            </InputAdornment>
          ),
          endAdornment: (
            <InputAdornment position="end" disableTypography sx={sign}>
              #]
              {buttons}
            </InputAdornment>
          ),
        },
      }}
    />
  );
};
