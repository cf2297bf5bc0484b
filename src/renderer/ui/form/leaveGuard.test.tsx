// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { Provider } from 'react-redux';
import { MemoryRouter, Route, Routes, useNavigate } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { z } from 'zod';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { GlobalModal } from '../GlobalModal.tsx';
import { FormDialog } from './FormDialog.tsx';
import { FormField } from './FormField.tsx';
import { LeaveQuestion } from './LeaveQuestion.tsx';
import { useFields } from './useFields.ts';
import { useLeaveGuard } from './useLeaveGuard.ts';

const text = z.object({ text: z.string() });
const note = z.object({ note: z.string() });
let accepts: boolean;
let saved: string[];
let answered: Promise<unknown> | undefined;
let bridge: ReturnType<typeof installFakeBridge>;
const save = async (sent: object) => {
  await answered;
  if (accepts) saved.push(...Object.values(sent));
  return accepts;
};

const Page = () => {
  const { field, submit, isDirty } = useFields(text, { text: '' });
  const guard = useLeaveGuard(isDirty);
  return (
    <form noValidate {...guard.form(submit(save))}>
      <FormField {...field('text')} label="On the page" />
    </form>
  );
};
const Dialog = () => {
  const { field, submit, isDirty } = useFields(note, { note: '' });
  return (
    <FormDialog title="T" submitLabel="Send" firstField="note" isDirty={isDirty} onSubmit={submit(save)}>
      <FormField {...field('note')} label="In the dialog" />
    </FormDialog>
  );
};
const Menu = () => {
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => void navigate('/other')}>
      Other
    </button>
  );
};

beforeEach(async () => {
  accepts = true;
  saved = [];
  answered = undefined;
  bridge = installFakeBridge();
  const store = createWindowStore(sharedSlices);
  render(
    <Provider store={store}>
      <MemoryRouter>
        <Menu />
        <Routes>
          <Route path="/" element={<Page />} />
          <Route path="/other" element="Arrived" />
        </Routes>
        <GlobalModal />
        <LeaveQuestion />
      </MemoryRouter>
    </Provider>,
  );
  await act(() => store.dispatch(toggleGlobalModal({ opened: true, component: Dialog })));
});
afterEach(cleanup);

const write = (label: string) =>
  act(async () => void fireEvent.change(screen.getByLabelText(label), { target: { value: label } }));
const press = (name: string) =>
  act(async () => void fireEvent.click(screen.getByRole('button', { name, hidden: true })));
const question = () => screen.queryByRole('dialog', { name: 'You have unsaved changes' });
/** Its answer, once it has gone. */
const answer = async (name: string) => {
  await act(async () => void fireEvent.click(within(question()!).getByText(name)));
  await vi.waitFor(() => expect(question()).toBeNull());
};
const isOpen = () => screen.queryByLabelText('In the dialog') !== null;
const hasArrived = () => screen.queryByText('Arrived') !== null;
const pressEscape = (from: Element) => act(async () => void fireEvent.keyDown(from, { key: 'Escape' }));

test('a dialog with a text in it closes once that was saved or given up', async () => {
  await write('On the page');
  await write('In the dialog');
  const field = screen.getByLabelText('In the dialog');
  for (const close of [() => pressEscape(field), () => press('Cancel'), () => press('Close')]) {
    await close();
    await pressEscape(question()!);
    await vi.waitFor(() => expect(question()).toBeNull());
    expect(isOpen()).toBe(true);
  }
  accepts = false;
  await pressEscape(field);
  // The question's button says what the form's own does.
  await answer('Send');
  expect(isOpen()).toBe(true);
  accepts = true;
  await pressEscape(field);
  await answer('Send');
  // What stands on the page below stays there.
  expect([isOpen(), saved]).toEqual([false, ['In the dialog']]);
});

test('another screen waits for the text on this one', async () => {
  await write('On the page');
  await press('Other');
  expect(hasArrived()).toBe(false);
  await answer('Discard');
  expect(hasArrived()).toBe(true);
});

test('a dialog whose text is given up for another screen closes', async () => {
  await write('In the dialog');
  await press('Other');
  await answer('Discard');
  await vi.waitFor(() => expect([isOpen(), hasArrived()]).toEqual([false, true]));
});

test('whoever leaves while the text is being saved gets there without an answer', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  answered = promise;
  await write('On the page');
  await act(async () => void fireEvent.submit(screen.getByLabelText('On the page')));
  await press('Other');
  expect([question() !== null, hasArrived()]).toEqual([true, false]);
  await act(async () => resolve());
  await vi.waitFor(() => expect([question(), hasArrived()]).toEqual([null, true]));
});

test('whoever quits is asked for each text, and only with one', async () => {
  expect(bridge.names()).toEqual([]);
  await write('On the page');
  await write('In the dialog');
  await act(async () => bridge.emit('QuitHeld'));
  await press('Discard');
  expect(bridge.messages).toEqual([{ name: 'noteUnsavedForm', payload: true }]);
  await answer('Save & Close');
  expect(saved).toEqual(['On the page']);
  expect(bridge.names()).toContain('quitAfterForm');
});

test('Ctrl+Enter and Ctrl+S send a dialog, also from a field of many lines', async () => {
  const field = screen.getByLabelText('In the dialog');
  accepts = false;
  for (const key of ['Enter', 's']) {
    await write('In the dialog');
    await act(async () => void fireEvent.keyDown(field, { key, ctrlKey: true }));
    accepts = true;
  }
  expect([isOpen(), saved]).toEqual([false, ['In the dialog']]);
});
