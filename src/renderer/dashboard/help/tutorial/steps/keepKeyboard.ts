import type { KeyboardEvent, MouseEvent, SyntheticEvent } from 'react';

const CONTROLS = 'button, input, textarea, a, [role=combobox], [role=option]';
const FIELD = 'textarea:not(:disabled), input[type=text]:not(:disabled)';

const isInside = ({ currentTarget, target }: SyntheticEvent<HTMLElement>) =>
  currentTarget.contains(target as Node);
const isOn = ({ target }: SyntheticEvent, controls: string) => (target as Element).closest(controls) !== null;

const giveKeyboard = ({ currentTarget }: SyntheticEvent<HTMLElement>): boolean => {
  const field = currentTarget.querySelector<HTMLElement>(FIELD);
  field?.focus();
  return field !== null;
};

/**
 * A lesson waits for what is typed, and the program hears it wherever the keyboard is: the field must not miss it.
 * For the dialog around the lessons; others may have opened from it.
 */
export const keepKeyboard = {
  onMouseDown(event: MouseEvent<HTMLElement>) {
    if (isInside(event) && !isOn(event, CONTROLS) && giveKeyboard(event)) event.preventDefault();
  },
  onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
    const { key, repeat, ctrlKey, metaKey } = event;
    if (!isInside(event)) return;
    if (key === 'Enter' && repeat) {
      // Held for too long, it would press what the next screen has in the same place.
      event.preventDefault();
      event.stopPropagation();
    }
    const isTyped = key.length === 1 && key !== ' ' && !ctrlKey && !metaKey;
    if (isTyped && !isOn(event, 'input, textarea, [role=combobox]')) giveKeyboard(event);
  },
};
