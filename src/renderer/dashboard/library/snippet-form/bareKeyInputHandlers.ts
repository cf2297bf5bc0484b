import type { ChangeEvent, CompositionEvent } from 'react';
import { cleanInPlace } from '#renderer/ui/form/cleanInPlace.ts';
import { stripToBareKey } from '#shared/snippet/triggerRules.ts';

/** Keeps a key input clean as it is typed. What an input method is still composing is left alone. */
export const bareKeyInputHandlers = (setKey: (key: string) => void) => ({
  onChange({ target, nativeEvent }: ChangeEvent<HTMLInputElement>) {
    setKey((nativeEvent as InputEvent).isComposing ? target.value : cleanInPlace(target, stripToBareKey));
  },
  onCompositionEnd({ currentTarget }: CompositionEvent<HTMLInputElement>) {
    setKey(cleanInPlace(currentTarget, stripToBareKey));
  },
});
