/**
 * Draws the fields to fill in, which are plain text in a snippet, as chips, and lets the hands take each for one
 * thing: the caret is never inside.
 */
import { type Editor, Extension } from '@tiptap/core';
import { closeHistory } from '@tiptap/pm/history';
import type { Node } from '@tiptap/pm/model';
import { type EditorState, Plugin, PluginKey, TextSelection, type Transaction } from '@tiptap/pm/state';
import { Decoration, DecorationSet, type EditorView } from '@tiptap/pm/view';
import { variableNameKey } from '#shared/snippet/dynamicVariables.ts';
import { FILL_IN_FIELD } from '#shared/snippet/fillInFields.ts';

interface Field {
  from: number;
  to: number;
  key: string;
}

interface Chips {
  drawn: DecorationSet;
  /** Keys of the fields that are lists to choose from. */
  lists: ReadonlySet<string>;
}

interface Storage {
  openList?(key: string): void;
}

const chips = new PluginKey<Chips>('fieldChips');
const SIGNS = 2;

/** `start` is where the content of the block begins. A field of which only a part is bold is none. */
const fieldsOf = (block: Node, start: number): Field[] => {
  const fields: Field[] = [];
  block.forEach((child, offset) => {
    if (!child.text?.includes('[#')) return;
    for (const { 0: token, 1: name, index } of child.text.matchAll(FILL_IN_FIELD)) {
      const from = start + offset + index;
      fields.push({ from, to: from + token.length, key: variableNameKey(name) });
    }
  });
  return fields;
};

const fieldAt = (doc: Node, position: number, fits: (field: Field) => boolean): Field | undefined => {
  const $position = doc.resolve(position);
  return $position.parent.isTextblock ? fieldsOf($position.parent, $position.start()).find(fits) : undefined;
};
const fieldAround = (doc: Node, position: number) =>
  fieldAt(doc, position, ({ from, to }) => from < position && position < to);

const draw = ({ from, to, key }: Field, lists: Chips['lists']): Decoration[] => {
  const part = (start: number, end: number, name: string) =>
    Decoration.inline(start, end, { class: `field-chip field-chip--${name}` });
  return [
    part(from, from + SIGNS, 'start'),
    part(from + SIGNS, to - SIGNS, 'name'),
    part(to - SIGNS, to, lists.has(key) ? 'end field-chip--list' : 'end'),
  ];
};

const drawAll = (doc: Node, lists: Chips['lists']): DecorationSet => {
  const all: Decoration[] = [];
  doc.descendants((node, position) => {
    if (node.isTextblock) all.push(...fieldsOf(node, position + 1).flatMap((field) => draw(field, lists)));
    return !node.isTextblock;
  });
  return DecorationSet.create(doc, all);
};

/** Only in the paragraphs that have changed: a long text has thousands. */
const redraw = ({ drawn, lists }: Chips, { doc, mapping }: Transaction): Chips => {
  let next = drawn.map(mapping, doc);
  const done = new Set<number>();
  mapping.maps.forEach((map, index) => {
    const later = mapping.slice(index + 1);
    map.forEach((_from, _to, start, end) => {
      const from = Math.max(0, later.map(start, -1));
      const to = Math.min(doc.content.size, later.map(end, 1));
      doc.nodesBetween(from, to, (node, position) => {
        if (!node.isTextblock) return true;
        if (done.has(position)) return false;
        done.add(position);
        next = next.remove(next.find(position + 1, position + node.nodeSize - 1)).add(
          doc,
          fieldsOf(node, position + 1).flatMap((field) => draw(field, lists)),
        );
        return false;
      });
    });
  });
  return { drawn: next, lists };
};

/** A caret that has come into a field goes on to its other side; what is selected of one grows to the whole. */
const keepOutside = (before: EditorState, { doc, selection, tr }: EditorState, byPointer: boolean) => {
  if (!(selection instanceof TextSelection)) return null;
  const { anchor, head, empty } = selection;
  const around = fieldAround(doc, head);
  const start = empty ? around : fieldAround(doc, anchor);
  if (!around && !start) return null;
  if (empty && around) {
    const isFromBehind = !byPointer && before.selection.head >= around.to;
    return tr.setSelection(TextSelection.create(doc, isFromBehind ? around.from : around.to));
  }
  if (around && start?.from === around.from) {
    return tr.setSelection(TextSelection.create(doc, around.from, around.to));
  }
  const newAnchor = start ? (anchor < head ? start.from : start.to) : anchor;
  const newHead = around ? (head < before.selection.head ? around.from : around.to) : head;
  return tr.setSelection(TextSelection.create(doc, newAnchor, newHead));
};

const deleteWhole = ({ state, dispatch }: EditorView, { key, ctrlKey, altKey, metaKey }: KeyboardEvent) => {
  const { selection, doc } = state;
  if ((key !== 'Backspace' && key !== 'Delete') || !selection.empty || metaKey) return false;
  const { head } = selection;
  // Whole words are deleted with the blanks between them.
  const touches = (one: number, other: number) =>
    one === other || ((ctrlKey || altKey) && one < other && !doc.textBetween(one, other, '|', '|').trim());
  const field = fieldAt(doc, head, ({ from, to }) =>
    key === 'Backspace' ? touches(to, head) : touches(head, from),
  );
  if (!field) return false;
  const deletion = state.tr.delete(Math.min(field.from, head), Math.max(field.to, head));
  // Undoing it brings back the field alone, without what was typed right before.
  dispatch(closeHistory(deletion).scrollIntoView());
  return true;
};

export const FieldChips = Extension.create<object, Storage>({
  name: 'fieldChips',
  // Its keys come before those of paragraphs and lists.
  priority: 1000,
  addStorage: () => ({}),
  addProseMirrorPlugins() {
    const { storage } = this;
    return [
      new Plugin<Chips>({
        key: chips,
        state: {
          init: (_, { doc }) => ({ drawn: drawAll(doc, new Set()), lists: new Set() }),
          apply(transaction, before) {
            const lists: Chips['lists'] | undefined = transaction.getMeta(chips);
            if (lists) return { drawn: drawAll(transaction.doc, lists), lists };
            return transaction.docChanged ? redraw(before, transaction) : before;
          },
        },
        appendTransaction: (transactions, before, after) =>
          transactions.some(({ selectionSet }) => selectionSet)
            ? keepOutside(
                before,
                after,
                transactions.some((each) => each.getMeta('pointer')),
              )
            : null,
        props: {
          decorations: (state) => chips.getState(state)?.drawn,
          handleKeyDown: deleteWhole,
          handleDoubleClick(view, position) {
            const field = fieldAround(view.state.doc, position);
            if (!field) return false;
            const selection = TextSelection.create(view.state.doc, field.from, field.to);
            view.dispatch(view.state.tr.setSelection(selection));
            return true;
          },
          handleClick(view, position, { target }) {
            if (!view.editable || !(target instanceof Element) || !target.closest('.field-chip'))
              return false;
            const field = fieldAt(
              view.state.doc,
              position,
              ({ from, to }) => from <= position && position <= to,
            );
            if (!field || !chips.getState(view.state)?.lists.has(field.key)) return false;
            storage.openList?.(field.key);
            return true;
          },
        },
      }),
    ];
  },
});

/** Which fields are lists, and what opens one. */
export const showLists = (
  { view, storage }: Editor,
  lists: ReadonlySet<string>,
  openList: (key: string) => void,
): void => {
  const own = (storage as { fieldChips?: Storage }).fieldChips;
  if (!own) return;
  own.openList = openList;
  const shown = chips.getState(view.state)?.lists;
  if (shown?.size === lists.size && [...lists].every((key) => shown.has(key))) return;
  view.dispatch(view.state.tr.setMeta(chips, lists).setMeta('addToHistory', false));
};
