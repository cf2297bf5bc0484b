import type { Ace } from 'ace-builds';

const SCROLL_MS = 300;

const easeInOut = (part: number): number => (part < 0.5 ? 2 * part * part : (4 - 2 * part) * part - 1);

/** Puts the cursor before the first place where the text stands and scrolls it to the middle. */
export const revealInCode = (editor: Ace.Editor, text: string): boolean => {
  const at = editor.getValue().indexOf(text);
  if (at < 0) return false;
  const { row, column } = editor.session.doc.indexToPosition(at, 0);
  editor.clearSelection();
  editor.moveCursorTo(row, column);

  const { renderer } = editor;
  const from = renderer.getScrollTop();
  const half = (renderer.container.clientHeight - renderer.lineHeight) / 2;
  const to = Math.max(0, row * renderer.lineHeight - half);
  const start = performance.now();
  const step = (now: number) => {
    if (!renderer.container.isConnected) return;
    const part = Math.min(1, Math.max(0, now - start) / SCROLL_MS);
    renderer.scrollToY(from + (to - from) * easeInOut(part));
    if (part < 1) requestAnimationFrame(step);
    else {
      editor.gotoLine(row + 1, column, true);
      editor.focus();
    }
  };
  requestAnimationFrame(step);
  return true;
};
