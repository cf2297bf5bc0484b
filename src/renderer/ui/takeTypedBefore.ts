import { listen } from '#renderer/foundation/bridge.ts';

const LOOK_EVERY_MS = 10;
const FIELD_WITHIN_MS = 1000;

const focusedField = () => {
  const field = document.activeElement;
  return field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement ? field : null;
};

/** Puts what was typed before a window had the keyboard in front of what has been typed in it since. */
export const takeTypedBefore = () =>
  listen('TypedBeforeWindow', (text) => {
    const began = performance.now();
    const put = () => {
      const field = focusedField();
      if (field) {
        const { length } = field.value;
        field.setSelectionRange(0, 0);
        // As if it was typed: the application hears of it, and it can be undone.
        document.execCommand('insertText', false, text);
        field.setSelectionRange(text.length + length, text.length + length);
      } else if (performance.now() - began < FIELD_WITHIN_MS) setTimeout(put, LOOK_EVERY_MS);
    };
    put();
  });
