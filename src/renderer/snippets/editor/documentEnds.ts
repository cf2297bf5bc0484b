/** A text that ends with a table ends in it, since a snippet holds nothing that wasn't written; yet one writes on below. */
import { type Editor, Extension } from '@tiptap/core';
import { GapCursor } from '@tiptap/pm/gapcursor';

/** Answers false where the browser's own caret finds a place. */
const enterGap = ({ view }: Editor, side: 'start' | 'end'): boolean => {
  const { doc, tr } = view.state;
  const block = side === 'end' ? doc.lastChild : doc.firstChild;
  if (!block || block.isTextblock || block.type.spec.group?.includes('list')) return false;
  const place = doc.resolve(side === 'end' ? doc.content.size : 0);
  view.dispatch(tr.setSelection(new GapCursor(place)).scrollIntoView());
  return true;
};

/** For a click below the text. */
export const focusEnd = (editor: Editor): void => {
  if (enterGap(editor, 'end')) editor.view.focus();
  else editor.commands.focus('end');
};

export const DocumentEnds = Extension.create({
  name: 'documentEnds',
  addKeyboardShortcuts() {
    const { editor } = this;
    const keys = {
      'Ctrl-End': 'end',
      'Cmd-ArrowDown': 'end',
      'Ctrl-Home': 'start',
      'Cmd-ArrowUp': 'start',
    } as const;
    return Object.fromEntries(Object.entries(keys).map(([key, side]) => [key, () => enterGap(editor, side)]));
  },
});
