import type { Editor } from '@tiptap/core';
import type { Ace } from 'ace-builds';
import type { EditorHandle } from '#renderer/snippets/editor/editorHandle.ts';

/** The editor of a text snippet, or that of the two plain kinds. */
export type ValueEditor = Editor | Ace.Editor;

export const isRichText = (editor: ValueEditor): editor is Editor => 'chain' in editor;

/** In place of what is selected; the cursor stands behind the text, ready for more. */
export const insertAtCursor = (handle: EditorHandle<ValueEditor> | null, text: string): void => {
  const editor = handle?.editor;
  if (!editor) {
    console.error('[variables] there is no editor to insert into');
  } else if (isRichText(editor)) {
    const { storedMarks, selection } = editor.state;
    const marks = (storedMarks ?? selection.$from.marks()).map((mark) => mark.toJSON());
    editor.chain().insertContent({ type: 'text', text, marks }).run();
    // The framework's own way waits for the next frame, and loses what is typed until then.
    editor.view.focus();
  } else {
    editor.insert(text);
    editor.focus();
  }
};
