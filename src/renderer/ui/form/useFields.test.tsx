// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { z } from 'zod';
import { useFields } from './useFields.ts';

const schema = z
  .object({ name: z.string().trim().min(3, 'short'), again: z.string() })
  .refine(({ name, again }) => name === again, { path: ['again'], error: 'differs' });

const send = vi.fn();
const Form = ({ tellsWhen }: { tellsWhen?: 'left' }) => {
  const { field, submit, busy } = useFields(schema, { name: '', again: '' }, tellsWhen);
  return (
    <form onSubmit={submit(send)}>
      {(['name', 'again'] as const).map((name) => {
        const { error, ...props } = field(name);
        return <input key={name} {...props} aria-label={name} placeholder={error?.key ?? ''} />;
      })}
      <button type="submit">{busy ? 'busy' : 'send'}</button>
    </form>
  );
};

beforeEach(() => send.mockReset());
afterEach(cleanup);
const input = (name: string) => screen.getByLabelText<HTMLInputElement>(name);
const messages = () => ['name', 'again'].map((name) => input(name).placeholder);
const type = (name: string, value: string) =>
  act(async () => void fireEvent.change(input(name), { target: { value } }));
const press = () => act(async () => screen.getByRole('button').click());

it('tells at the first try to send, then at once, also of fields that depend on each other', async () => {
  render(<Form />);
  await type('name', 'Ad');
  expect(messages()).toEqual(['', '']);
  await press();
  expect(messages()).toEqual(['short', 'differs']);
  expect(document.activeElement).toBe(input('name'));
  await type('again', 'Ada');
  await type('name', 'Ada');
  expect(messages()).toEqual(['', '']);
  expect(send).not.toHaveBeenCalled();
});

it('tells of a field that was left, and not yet of the others', async () => {
  render(<Form tellsWhen="left" />);
  await act(async () => void fireEvent.blur(input('name')));
  expect(messages()).toEqual(['short', '']);
});

it('sends what the rules made of the values, and only once', async () => {
  let done = () => {};
  send.mockReturnValue(
    new Promise<void>((resolve) => {
      done = resolve;
    }),
  );
  render(<Form />);
  await type('name', 'Ada ');
  await type('again', 'Ada');
  await press();
  await press();
  expect(send.mock.calls.map(([values]) => values)).toEqual([{ name: 'Ada', again: 'Ada' }]);
  expect(screen.getByRole('button').textContent).toBe('busy');
  await act(async () => done());
  expect(screen.getByRole('button').textContent).toBe('send');
});

const address = z.object({ name: z.string(), street: z.string() });
const Address = ({ stored }: { stored: z.infer<typeof address> }) => {
  const { field, submit } = useFields(address, stored);
  return (
    <form onSubmit={submit((_, changes) => send(changes))}>
      <input {...field('name')} aria-label="name" />
      <input {...field('street')} aria-label="street" />
      <button type="submit">send</button>
    </form>
  );
};

it('follows its record until somebody writes, and tells only what they have changed', async () => {
  const { rerender } = render(<Address stored={{ name: 'Ada', street: 'Old Road' }} />);
  rerender(<Address stored={{ name: 'Ada', street: 'New Road' }} />);
  expect(input('street').value).toBe('New Road');
  await type('name', 'Adam');
  rerender(<Address stored={{ name: 'Eve', street: 'Long Road' }} />);
  expect([input('name').value, input('street').value]).toEqual(['Adam', 'New Road']);
  // The screen loads the record again before the form is done.
  send.mockImplementationOnce(async () => {
    rerender(<Address stored={{ name: 'Adam', street: 'Long Road' }} />);
    return true;
  });
  await press();
  await vi.waitFor(() => expect(input('street').value).toBe('Long Road'));
  expect(input('name').value).toBe('Adam');
  await type('street', 'Short Road');
  await press();
  expect(send.mock.calls).toEqual([[{ name: 'Adam' }], [{ street: 'Short Road' }]]);
});

it('a letter goes in where the cursor is', async () => {
  render(<Form />);
  const user = userEvent.setup();
  await user.type(input('name'), 'abc');
  await user.type(input('name'), 'xy', { initialSelectionStart: 0, initialSelectionEnd: 0 });
  expect(input('name').value).toBe('xyabc');
});
