// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { type Asking, createChatController } from './chatController.ts';

const asking: Asking = {
  context: { type: 'text', name: 'Thanks', content: '<p>a</p>' },
  effort: 'low',
  pool: 'user',
};
const good = (content: string): FakeAnswer => ({ body: { data: { content, credits_charged: 1 } } });

let answer: () => FakeAnswer | Promise<FakeAnswer>;
let server: ReturnType<typeof installFakeServer>;
let chat: ReturnType<typeof createChatController>;
beforeEach(() => {
  installFakeBridge();
  server = installFakeServer(() => answer());
  chat = createChatController(configureStore());
});
const said = () =>
  chat
    .messages()
    .map((message) =>
      message.role === 'user' ? message.text : `${message.status} ${message.content}`.trim(),
    );
const asked = () =>
  server.requests.map(({ body }) => {
    const { message, lastUserMessage, messageIndex } = body as Record<string, unknown>;
    return [message, lastUserMessage, messageIndex];
  });

test('each question knows its place and the one before', async () => {
  answer = () => good('b');
  await chat.send(' one ', asking);
  await chat.send('two', asking);
  expect(said()).toEqual(['one', 'done b', 'two', 'done b']);
  expect(asked()).toEqual([
    ['one', undefined, 2],
    ['two', 'one', 4],
  ]);
  expect(server.requests[0]!.body).toMatchObject({
    system: 'Snippet name: Thanks\nEditor type: text',
    editorType: 'text',
  });
});

test('a failed answer is asked for again in its place', async () => {
  answer = () => ({ status: 502, body: { message: 'no' } });
  await chat.send('one', asking);
  await chat.retry(1, asking);
  expect(said()).toEqual(['one', 'failed']);
  answer = () => good('b');
  await chat.retry(1, asking);
  expect(said()).toEqual(['one', 'done b']);
  expect(asked().at(-1)).toEqual(['one', 'one', 2]);
});

test('what was still asked for when the panel closes leaves no trace', async () => {
  let give = (_: FakeAnswer) => {};
  answer = () => new Promise((resolve) => (give = resolve));
  const sent = chat.send('one', asking);
  await vi.waitFor(() => expect(said()).toEqual(['one', 'pending']));
  // One question at a time.
  await chat.send('two', asking);
  chat.stop();
  give('ERR_CANCELED');
  await sent;
  expect(said()).toEqual([]);
});
