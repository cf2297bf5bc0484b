import Box from '@mui/material/Box';
import type { ComponentProps, KeyboardEvent, Ref } from 'react';
import { useTutorial } from './useTutorial.ts';

interface Props extends ComponentProps<'input'> {
  ref?: Ref<HTMLInputElement>;
  done?: boolean;
  /** As high as the field of the first lesson. */
  tall?: boolean;
}

/** One line, in the looks of the first lesson's field; as there, Enter leads on once it has worked. */
export const LessonInput = ({ done = false, tall = false, onKeyDown, ...input }: Props) => {
  const { handleNext } = useTutorial();
  return (
    <Box
      component="input"
      type="text"
      dir="auto"
      spellCheck={false}
      autoComplete="off"
      autoCapitalize="off"
      {...input}
      onKeyDown={(event: KeyboardEvent<HTMLInputElement>) => {
        if (!done || event.key !== 'Enter' || event.nativeEvent.isComposing) return onKeyDown?.(event);
        // Else the same press reaches the button that has the keyboard on the next screen.
        event.preventDefault();
        handleNext();
      }}
      sx={{
        display: 'block',
        width: '100%',
        height: tall ? 112 : 56,
        textAlign: tall ? 'center' : 'start',
        px: 2,
        outline: 'none',
        font: 'inherit',
        fontSize: '1.8rem',
        textOverflow: 'ellipsis',
        color: 'text.primary',
        bgcolor: 'action.hover',
        border: 2,
        borderColor: done ? 'success.main' : 'primary.main',
        borderRadius: '16px',
        '&:disabled': { opacity: 0.5, borderColor: 'divider' },
        '&::placeholder': { color: 'text.secondary', opacity: 0.8 },
      }}
    />
  );
};
