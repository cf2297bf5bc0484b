// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { ChoiceVariableDialog } from './ChoiceVariableDialog.tsx';

afterEach(cleanup);

test('Escape that has closed something in the dialog leaves the dialog and what was written', () => {
  installFakeBridge();
  const onCancel = vi.fn();
  const none = new Set<string>();
  render(
    <ChoiceVariableDialog takenNames={none} replacementNames={none} onCancel={onCancel} onSave={vi.fn()} />,
  );
  const field = screen.getByLabelText(/List name/);
  fireEvent.keyUp(field, { key: 'Escape' });
  expect(onCancel).not.toHaveBeenCalled();
  fireEvent.keyDown(field, { key: 'Escape' });
  fireEvent.keyUp(field, { key: 'Escape' });
  expect(onCancel).toHaveBeenCalledOnce();
});
