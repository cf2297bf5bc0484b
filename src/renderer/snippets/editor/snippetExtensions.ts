/** What the document of a text snippet may hold. Whatever else its HTML has is left out. */
import type { Editor } from '@tiptap/core';
import { Subscript } from '@tiptap/extension-subscript';
import { Superscript } from '@tiptap/extension-superscript';
import { Table, TableCell, TableHeader, TableRow } from '@tiptap/extension-table';
import { TextAlign } from '@tiptap/extension-text-align';
import { BackgroundColor, Color, FontFamily, FontSize } from '@tiptap/extension-text-style';
import { CharacterCount, Placeholder } from '@tiptap/extensions';
import { NodeSelection } from '@tiptap/pm/state';
import { ReactNodeViewRenderer } from '@tiptap/react';
import { StarterKit } from '@tiptap/starter-kit';
import { DateChipView } from './DateChipView.tsx';
import { DocumentEnds } from './documentEnds.ts';
import { FieldChips } from './fieldChips.ts';
import { SnippetBold, SnippetItalic, SnippetTextStyle } from './formatMarks.ts';
import { LargeTableView } from './largeTable.ts';
import { lengthLimit } from './lengthLimit.ts';
import { PlaceholderBlockView } from './PlaceholderBlockView.tsx';
import { Picture } from './pictures.ts';
import { dateChips, keyBlocks, plainTokens } from './placeholderNodes.ts';

/**
 * A letter is a text for people alone, without placeholders. A message is a letter of some lines, in a form: it has
 * no tables, and the Tab key passes it.
 */
export type TextKind = 'snippet' | 'letter' | 'message';

interface Options {
  checkMaxLength: boolean;
  kind?: TextKind;
  /** Shown in an empty document. */
  emptyText(): string;
  onTooLong?(): void;
}

/** The arrow keys come past a date; there Enter does what a click does. */
const openSelectedChip = ({ editor }: { editor: Editor }): boolean => {
  const { selection } = editor.state;
  if (!(selection instanceof NodeSelection)) return false;
  const dom = editor.view.nodeDOM(selection.from);
  const chip =
    dom instanceof Element
      ? (dom.closest('[data-date-chip]') ?? dom.querySelector('[data-date-chip]'))
      : null;
  (chip as HTMLElement | null)?.click();
  return chip !== null;
};

/** Without widths of our own, so that the table fits where it is pasted. */
const PlainTable = Table.extend({ renderHTML: () => ['table', ['tbody', 0]] }).configure({
  View: LargeTableView,
});

const placeholders = () => [
  ...plainTokens,
  ...dateChips.map((chip) =>
    chip.extend({
      addNodeView: () => ReactNodeViewRenderer(DateChipView, { as: 'span' }),
      addKeyboardShortcuts() {
        return { Enter: openSelectedChip, ' ': openSelectedChip };
      },
    }),
  ),
  ...keyBlocks.map((block) =>
    block.extend({ addNodeView: () => ReactNodeViewRenderer(PlaceholderBlockView) }),
  ),
];

export const snippetExtensions = ({
  checkMaxLength,
  kind = 'snippet',
  emptyText,
  onTooLong = () => {},
}: Options) => [
  StarterKit.configure({
    codeBlock: false,
    bold: false,
    italic: false,
    // The snippet ends where its text ends.
    trailingNode: false,
    link: { autolink: false, openOnClick: false, HTMLAttributes: { target: null, rel: null } },
  }),
  DocumentEnds,
  SnippetBold,
  SnippetItalic,
  TextAlign.configure({ types: ['heading', 'paragraph'], alignments: ['left', 'center', 'right'] }),
  SnippetTextStyle,
  FontFamily,
  FontSize,
  Color,
  BackgroundColor,
  Subscript,
  Superscript,
  ...(kind === 'message' ? [] : [PlainTable, TableRow, TableHeader, TableCell]),
  Picture,
  Placeholder.configure({ placeholder: emptyText }),
  ...(kind === 'snippet' ? [...placeholders(), FieldChips] : []),
  ...(checkMaxLength ? [CharacterCount, lengthLimit(onTooLong)] : []),
];
