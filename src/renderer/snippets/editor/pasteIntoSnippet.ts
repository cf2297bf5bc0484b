import { DOMParser, Fragment, type Node, Slice } from '@tiptap/pm/model';
import type { EditorState } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { cleanPastedHtml } from './cleanPastedHtml.ts';

/** What the editor itself has copied: its own way to read it back loses nothing. */
const OWN_COPY = /\sdata-pm-slice=/;

const sliceOfHtml = ({ schema }: EditorState, html: string): Slice => {
  const { content } = DOMParser.fromSchema(schema).parse(cleanPastedHtml(html), {
    preserveWhitespace: 'full',
  });
  // Open at both ends, so that a word goes into the line and does not become a paragraph.
  return Slice.maxOpen(content);
};

/** Text stays text, also where it looks like HTML, and its lines stay as close to each other as they were. */
const sliceOfText = ({ schema, selection, storedMarks }: EditorState, text: string): Slice => {
  const marks = storedMarks ?? selection.$from.marks();
  const nodes = text
    .split(/\r\n?|\n/)
    .flatMap((line, index): Node[] => [
      ...(index > 0 ? [schema.nodes.hardBreak!.create(null, null, marks)] : []),
      ...(line ? [schema.text(line, marks)] : []),
    ]);
  return new Slice(Fragment.from(nodes), 0, 0);
};

/** Answers false to leave the paste to the framework. */
export const pasteIntoSnippet = ({ state, dispatch }: EditorView, data: DataTransfer | null): boolean => {
  try {
    const html = data?.getData('text/html') ?? '';
    const text = data?.getData('text/plain') ?? '';
    if (OWN_COPY.test(html) || !(html.trim() || text)) return false;
    const slice = html.trim() ? sliceOfHtml(state, html) : sliceOfText(state, text);
    dispatch(state.tr.replaceSelection(slice).scrollIntoView());
    return true;
  } catch (error) {
    console.warn('[snippetEditor] paste left to the framework:', error);
    return false;
  }
};
