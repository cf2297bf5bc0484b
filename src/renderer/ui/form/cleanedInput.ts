import type { ChangeEvent, CompositionEvent } from 'react';
import { cleanInPlace } from './cleanInPlace.ts';

/** Keeps an input clean as it is typed. What an input method is still composing is left alone. */
export const cleanedInput = (clean: (text: string) => string, setText: (text: string) => void) => ({
  onChange({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    setText((nativeEvent as InputEvent).isComposing ? target.value : cleanInPlace(target, clean));
  },
  onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
    setText(cleanInPlace(currentTarget, clean));
  },
});
