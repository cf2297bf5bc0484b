import type { Editor } from '@tiptap/core';

const SHOWN_MS = 1500;

const positionOf = (editor: Editor, text: string): number | null => {
  let found: number | null = null;
  editor.state.doc.descendants((node, position) => {
    if (found !== null || !node.isTextblock) return found === null;
    // Nodes without text take one place each.
    const at = node.textBetween(0, node.content.size, undefined, '\ufffc').indexOf(text);
    if (at >= 0) found = position + 1 + at;
    return false;
  });
  return found;
};

/** Selects the first place where the text stands, scrolls there and marks it for a moment. */
export const revealInDocument = (editor: Editor, text: string): void => {
  const from = positionOf(editor, text);
  if (from === null) return;
  editor
    .chain()
    .focus()
    .setTextSelection({ from, to: from + text.length })
    .run();
  setTimeout(() => {
    if (editor.isDestroyed) return;
    const { node } = editor.view.domAtPos(from + 1);
    const element = node instanceof HTMLElement ? node : node.parentElement;
    element?.scrollIntoView({ behavior: 'smooth', block: 'center' });
    // An animation leaves the document's own styles alone.
    const yellow = { backgroundColor: 'rgba(255, 255, 0, 0.5)' };
    element?.animate([{}, { ...yellow, offset: 0.2 }, { ...yellow, offset: 0.8 }, {}], SHOWN_MS);
  }, 0);
};
