// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { ChoiceVariableDialog } from './ChoiceVariableDialog.tsx';

afterEach(cleanup);

const open = () => {
  installFakeBridge();
  const answers = { onCancel: vi.fn(), onSave: vi.fn() };
  const none = new Set<string>();
  render(<ChoiceVariableDialog takenNames={none} replacementNames={none} {...answers} />);
  return answers;
};
const name = () => screen.getByLabelText(/List name/);
const pressEscape = () => {
  fireEvent.keyDown(name(), { key: 'Escape' });
  fireEvent.keyUp(name(), { key: 'Escape' });
};

test('Escape that has closed something in the dialog leaves the dialog and what was written', () => {
  const { onCancel } = open();
  fireEvent.keyUp(name(), { key: 'Escape' });
  expect(onCancel).not.toHaveBeenCalled();
  pressEscape();
  expect(onCancel).toHaveBeenCalledOnce();
});

test('what was written is kept until somebody says that it may go', () => {
  const { onCancel } = open();
  fireEvent.change(name(), { target: { value: 'title' } });
  pressEscape();
  expect(onCancel).not.toHaveBeenCalled();
  fireEvent.click(screen.getByRole('button', { name: 'Discard' }));
  expect(onCancel).toHaveBeenCalledOnce();
});

test('the keys that save the snippet save the list, and an untouched text is the name', () => {
  const { onSave } = open();
  fireEvent.change(name(), { target: { value: 'title' } });
  fireEvent.change(screen.getByLabelText(/Option name/), { target: { value: 'Dr.' } });
  fireEvent.click(screen.getAllByRole('button', { name: 'Remove option' })[1]!);
  fireEvent.keyDown(name(), { key: 'Enter', ctrlKey: true });
  expect(onSave).toHaveBeenCalledWith({ name: 'title', options: [{ label: 'Dr.', html: '<p>Dr.</p>' }] });
});

test('whoever presses an option writes its name', async () => {
  open();
  const second = screen.getByRole('button', { name: 'Option 2' });
  second.focus();
  fireEvent.click(second);
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText(/Option name/)));
});
