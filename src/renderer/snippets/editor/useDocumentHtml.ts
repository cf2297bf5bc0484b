import type { Editor } from '@tiptap/core';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { storedHtml } from './snippetHtml.ts';

/** So many letters of HTML take longer to write than a key may. */
const LONG_HTML = 10_000;
const PAUSE_MS = 1000;
const LEAVING = ['pointerdown', 'blur', 'pagehide'] as const;

/** Keys that may save or close the form around the editor. */
const mayLeave = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  ctrlKey || metaKey || key === 'Tab' || key === 'Escape';

const createDocumentHtml = (first: string, tell: (html: string) => void) => {
  let told = { html: first, editor: null as Editor | null };
  let waiting: Editor | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const drop = () => {
    clearTimeout(timer);
    waiting = null;
  };
  const write = (editor: Editor) => {
    drop();
    if (editor.isDestroyed) return;
    told = { html: storedHtml(editor.getHTML()), editor };
    tell(told.html);
  };

  return {
    changed(editor: Editor) {
      drop();
      if (told.html.length < LONG_HTML) {
        write(editor);
        return;
      }
      waiting = editor;
      timer = setTimeout(() => write(editor), PAUSE_MS);
    },
    /** Before somebody reads the form. */
    finish() {
      const editor = waiting;
      if (editor) flushSync(() => write(editor));
    },
    /** Whether this is what the editor itself has said last. */
    isFrom: (editor: Editor, html: string) => told.editor === editor && told.html === html,
    /** The form has put another text in place of the editor's. */
    replaced(html: string) {
      drop();
      told = { html, editor: null };
    },
    drop,
  };
};

/**
 * Tells the form what stands in the editor: with each key or, while the text is a long one, after a pause and always
 * before anybody can save it.
 */
export const useDocumentHtml = (value: string, tell: (html: string) => void) => {
  const latest = useRef(tell);
  latest.current = tell;
  const [written] = useState(() => createDocumentHtml(value, (html) => latest.current(html)));

  useEffect(() => {
    const onKey = (event: KeyboardEvent) => mayLeave(event) && written.finish();
    // Before anybody else hears of it.
    window.addEventListener('keydown', onKey, true);
    for (const name of LEAVING) window.addEventListener(name, written.finish, true);
    return () => {
      window.removeEventListener('keydown', onKey, true);
      for (const name of LEAVING) window.removeEventListener(name, written.finish, true);
      written.drop();
    };
  }, [written]);

  return written;
};
