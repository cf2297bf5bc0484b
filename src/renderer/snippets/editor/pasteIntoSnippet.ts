import { DOMParser, Fragment, type Node, Slice } from '@tiptap/pm/model';
import type { EditorState } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { cleanPastedHtml } from './cleanPastedHtml.ts';
import { fillPlaces, keepPlaces } from './picturesInFiles.ts';

/** What the editor itself has copied: its own way to read it back loses nothing. */
const OWN_COPY = /\sdata-pm-slice=/;

/** A single cell is pasted as its text. */
const isTable = (node: Node | null) =>
  node?.type.name === 'table' && (node.childCount > 1 || node.child(0).childCount > 1);

/** Whole lines give way, such as an empty one: what comes may bring its alignment. */
const givesLinesAway = ({ selection: { $from, $to } }: EditorState) =>
  $from.parentOffset === 0 && $to.parentOffset === $to.parent.content.size;

const sliceOf = (state: EditorState, body: HTMLElement): Slice => {
  const { content } = DOMParser.fromSchema(state.schema).parse(body, { preserveWhitespace: 'full' });
  // Open at both ends, so that a word goes into the line and does not become a paragraph.
  const { openStart, openEnd } = Slice.maxOpen(content);
  const isWhole = (node: Node | null) => isTable(node) || (node?.attrs.textAlign && givesLinesAway(state));
  return new Slice(
    content,
    isWhole(content.firstChild) ? 0 : openStart,
    isWhole(content.lastChild) ? 0 : openEnd,
  );
};

/** Pictures at an address, which the editor leaves out; those of a few points only tell senders who reads. */
const losesPictures = (body: HTMLElement): boolean =>
  Array.from(body.querySelectorAll('img:not([src^="data:image/" i])')).some(
    (picture) => !['width', 'height'].some((side) => Number(picture.getAttribute(side) ?? 99) < 3),
  );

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
export const pasteIntoSnippet = (
  view: EditorView,
  data: DataTransfer | null,
  onPicturesLost: () => void,
): boolean => {
  try {
    const { state } = view;
    const html = data?.getData('text/html') ?? '';
    const text = data?.getData('text/plain') ?? '';
    if (OWN_COPY.test(html) || !(html.trim() || text)) return false;
    const body = html.trim() ? cleanPastedHtml(html) : null;
    const inFiles = body ? keepPlaces(body) : new Map<string, string>();
    const slice = body ? sliceOf(state, body) : sliceOfText(state, text);
    view.dispatch(state.tr.replaceSelection(slice).scrollIntoView());
    if (body && losesPictures(body)) onPicturesLost();
    if (inFiles.size > 0) void fillPlaces(view, inFiles).then((isWhole) => isWhole || onPicturesLost());
    return true;
  } catch (error) {
    console.warn('[snippetEditor] paste left to the framework:', error);
    return false;
  }
};
