// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { newDraft } from '../snippet-form/snippetDraft.ts';
import { BesideAiChat } from './BesideAiChat.tsx';

afterEach(cleanup);

test('the conversation is still there when the panel was hidden, and an answer is copied as it reads', async () => {
  const bridge = installFakeBridge({ restoreRichClipboard: { ok: true } });
  installFakeServer(({ path }) =>
    path.endsWith('/ai/chat')
      ? { body: { data: { content: '<p>Dear <strong>Ada</strong></p>' } } }
      : { body: { data: { aiCredits: 5 } } },
  );
  const store = configureStore();
  store.dispatch({ type: 'GET_USER_SUCCESS', payload: { data: { id: 7 } } });
  const heardByForm = vi.fn();
  render(
    <Provider store={store}>
      <form onKeyDown={({ key }) => heardByForm(key)}>
        <BesideAiChat draft={newDraft(undefined)} onChange={() => {}}>
          {(toggle) => toggle}
        </BesideAiChat>
      </form>
    </Provider>,
  );
  const toggle = screen.getByRole('button');
  fireEvent.click(toggle);
  const input = await screen.findByRole('textbox', { name: /Ask AI/ });
  await vi.waitFor(() => expect(input).toHaveProperty('disabled', false));
  await vi.waitFor(() => expect(document.activeElement).toBe(input));
  fireEvent.change(input, { target: { value: 'Write to Ada' } });
  fireEvent.keyDown(input, { key: 'Enter' });
  toggle.focus();
  const copy = await screen.findByRole('button', { name: 'Copy' });
  // Whoever writes elsewhere meanwhile is not interrupted.
  expect(document.activeElement).toBe(toggle);
  fireEvent.click(toggle);
  expect(screen.queryByRole('log')).toBeNull();
  fireEvent.click(toggle);
  expect(screen.getByRole('log').textContent).toContain('Write to Ada');
  await act(async () => copy.click());
  expect(bridge.payloadsOf('restoreRichClipboard')).toEqual([
    { text: 'Dear Ada', html: '<p>Dear <strong>Ada</strong></p>' },
  ]);

  // Escape closes the chat, not the form around it.
  input.focus();
  fireEvent.keyDown(input, { key: 'Escape' });
  expect(screen.queryByRole('log')).toBeNull();
  expect(document.activeElement).toBe(toggle);
  expect(heardByForm).not.toHaveBeenCalledWith('Escape');
});
