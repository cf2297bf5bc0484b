// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import type { ComponentProps } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ConfirmDialog } from './ConfirmDialog.tsx';

const execute = vi.fn();
const show = (props: Partial<ComponentProps<typeof ConfirmDialog>> = {}) =>
  render(
    <ConfirmDialog execute={execute} title="Remove it?" {...props}>
      Remove
    </ConfirmDialog>,
  );
const opener = () => screen.getByText('Remove');
const question = () => screen.queryByRole('dialog');
const answer = (name: string) => screen.getByRole('button', { name });

beforeEach(() => void execute.mockReset());
afterEach(cleanup);

test('asks without the row below hearing of it, and does nothing on "No"', async () => {
  const rowClicked = vi.fn();
  const row = { onClick: rowClicked };
  render(
    <div {...row}>
      <ConfirmDialog execute={execute} title="">
        Remove
      </ConfirmDialog>
    </div>,
  );
  fireEvent.click(opener());
  expect(question()!.textContent).toContain('Provide Title');
  fireEvent.click(answer('No'));
  await waitFor(() => expect(question()).toBeNull());
  expect(execute).not.toHaveBeenCalled();
  expect(rowClicked).not.toHaveBeenCalled();
});

test('the Enter that answers does not ask again', async () => {
  show();
  fireEvent.keyUp(opener(), { key: 'Enter' });
  // The Enter that asked is released on the question.
  fireEvent.keyUp(answer('Yes'), { key: 'Enter' });
  expect(execute).not.toHaveBeenCalled();
  fireEvent.keyDown(answer('Yes'), { key: 'Enter' });
  fireEvent.keyUp(answer('Yes'), { key: 'Enter' });
  expect(execute).toHaveBeenCalledOnce();
  fireEvent.keyUp(opener(), { key: 'Enter' });
  await waitFor(() => expect(question()).toBeNull());
  await waitFor(() => expect(document.activeElement).toBe(opener()));
  fireEvent.keyUp(opener(), { key: 'Enter' });
  expect(question()).not.toBeNull();
});

test.each([
  ['gives something', () => Promise.resolve({}), 1, 0],
  ['gives nothing', () => Promise.resolve(undefined), 0, 0],
  ['fails', () => Promise.reject(new Error('no')), 0, 1],
])('an operation that %s is waited for, and runs once', async (_, run, done, failed) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let release = () => {};
  execute.mockImplementation(() =>
    new Promise<void>((resolve) => {
      release = resolve;
    }).then(run),
  );
  const callback = vi.fn();
  const errorCallback = vi.fn();
  show({ callback, errorCallback });
  fireEvent.click(opener());
  fireEvent.click(answer('Yes'));
  fireEvent.click(answer('Yes'));
  expect((answer('No') as HTMLButtonElement).disabled).toBe(true);
  await act(async () => release());
  await waitFor(() => expect(question()).toBeNull());
  expect([execute, callback, errorCallback].map(({ mock }) => mock.calls.length)).toEqual([1, done, failed]);
});

test('its owner may hold it open, and the keyboard starts at the harmless answer', () => {
  const onClose = vi.fn();
  show({ open: true, onClose });
  expect(screen.queryByText('Remove')).toBeNull();
  expect(document.activeElement).toBe(answer('No'));
  fireEvent.click(answer('No'));
  expect(onClose).toHaveBeenCalledOnce();
  expect(question()).not.toBeNull();
});
