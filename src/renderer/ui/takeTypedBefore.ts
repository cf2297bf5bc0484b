import { listen } from '#renderer/foundation/bridge.ts';

const LOOK_EVERY_MS = 10;
const FIELD_WITHIN_MS = 1000;

const focusedField = () => {
  const field = document.activeElement;
  return field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement ? field : null;
};

/** On a busy computer a window has the keyboard before it has drawn its field: what is typed then, the field gets. */
const keepKeysForField = () => {
  let kept = '';
  let keptAt = 0;
  const forget = () => {
    kept = '';
  };
  window.addEventListener('blur', forget);
  window.addEventListener('pointerdown', forget, true);
  // Whoever looks for the field by themselves has not typed for it.
  window.addEventListener('keydown', ({ key }) => key === 'Tab' && forget(), true);
  // By now a key has found its field, if one of its listeners had one for it.
  window.addEventListener('keypress', (event) => {
    const { key, ctrlKey, altKey, metaKey } = event;
    const isChord = (ctrlKey || altKey || metaKey) && !event.getModifierState('AltGraph');
    if (document.activeElement !== document.body || isChord || [...key].length > 1) return;
    kept += key;
    keptAt = performance.now();
  });
  window.addEventListener('focusin', () => {
    if (!kept || !focusedField()) return;
    if (performance.now() - keptAt < FIELD_WITHIN_MS) document.execCommand('insertText', false, kept);
    forget();
  });
};

/** Puts what was typed before a window had the keyboard in front of what has been typed in it since. */
export const takeTypedBefore = () => {
  keepKeysForField();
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
};
