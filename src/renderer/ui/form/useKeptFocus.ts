import { type RefObject, useEffect } from 'react';

const FOCUS_AFTER_MS = [0, 100, 250];

const isTextField = (element: Element | null): boolean =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && element.type !== 'checkbox');

/**
 * Keeps the keyboard in the form. A window that is still opening, or comes back to the front, often has it
 * nowhere, and so has a button that is disabled while the form is sent; then the field used last takes it.
 */
export const useKeptFocus = (form: RefObject<HTMLFormElement | null>, firstField: string): void => {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first field is chosen when the screen opens
  useEffect(() => {
    let lastField = firstField;
    let before = document.activeElement;
    const focus = () => {
      const field = form.current?.elements.namedItem(lastField);
      if (field instanceof HTMLElement && field !== document.activeElement) field.focus();
    };
    const remember = ({ target }: FocusEvent) => {
      if (isTextField(target as Element)) lastField = (target as HTMLInputElement).name;
    };
    const comeBack = () => {
      if (!isTextField(document.activeElement)) timers.push(setTimeout(focus));
    };
    const begin = () => {
      const now = document.activeElement;
      // On a busy computer the user may have chosen another field by then.
      if (now !== before && isTextField(now)) return;
      before = null;
      focus();
    };
    const timers = FOCUS_AFTER_MS.map((ms) => setTimeout(begin, ms));
    const element = form.current;
    element?.addEventListener('focusin', remember);
    element?.addEventListener('submit', comeBack);
    window.addEventListener('focus', comeBack);
    document.addEventListener('visibilitychange', comeBack);
    return () => {
      for (const timer of timers) clearTimeout(timer);
      element?.removeEventListener('focusin', remember);
      element?.removeEventListener('submit', comeBack);
      window.removeEventListener('focus', comeBack);
      document.removeEventListener('visibilitychange', comeBack);
    };
  }, []);
};
