// @vitest-environment happy-dom

import { act, cleanup, render, screen } from '@testing-library/react';
import type { Editor } from '@tiptap/core';
import { createRef } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import type { EditorHandle } from './editorHandle.ts';
import { RichTextEditor } from './RichTextEditor.tsx';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const open = (value: string) => {
  const told: string[] = [];
  const field = createRef<HTMLTextAreaElement & EditorHandle<Editor>>();
  const show = (messageValue: string) => (
    <RichTextEditor
      messageValue={messageValue}
      setMessage={(html) => void told.push(html)}
      textareaRef={field}
      preserveWhitespace
      checkMaxLength
    />
  );
  const { rerender } = render(show(value));
  return { told, put: (next: string) => rerender(show(next)), editor: () => field.current!.editor! };
};
const LONG = `<p>${'long '.repeat(4000)}end</p>`;

test('a short text is told with each key', () => {
  const { told, editor } = open('<p>a</p>');
  editor().commands.insertContentAt(2, 'b');
  expect(told).toEqual(['<p>ab</p>']);
});

test.each([
  [
    'the keys that save',
    () => window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', ctrlKey: true })),
  ],
  ['a press of the mouse', () => window.dispatchEvent(new Event('pointerdown'))],
  ['a pause', () => vi.advanceTimersByTime(1000)],
])('a long text is told before %s', (_what, act) => {
  vi.useFakeTimers();
  const { told, editor } = open(LONG);
  editor().commands.insertContentAt(1, 'one ');
  editor().commands.insertContentAt(1, 'two ');
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'x' }));
  expect(told).toEqual([]);
  act();
  expect(told.map((html) => html.slice(0, 16))).toEqual(['<p>two one long ']);
});

test('what the form puts in place of a long text is not overwritten by what was typed before', async () => {
  const { told, put, editor } = open(LONG);
  editor().commands.insertContentAt(1, 'typed ');
  put('<p>other</p>');
  await Promise.resolve();
  window.dispatchEvent(new Event('pointerdown'));
  expect([told, editor().getText()]).toEqual([[], 'other']);
});

test('what is too long is not taken, and the editor says so until the next change', async () => {
  const { editor } = open('<p>a</p>');
  const message = () => screen.queryByRole('alert')?.textContent;
  await act(async () => editor().commands.insertContentAt(2, 'b'.repeat(100_000)));
  expect([editor().getText(), message()]).toEqual(['a', 'A snippet holds at most 100,000 characters.']);
  await act(async () => editor().commands.insertContentAt(2, 'b'));
  expect([editor().getText(), message()]).toEqual(['ab', undefined]);
});
