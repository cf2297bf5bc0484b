// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { creditsReducer } from '#renderer/foundation/slices/creditsReducer.ts';
import { createWindowStore, sharedSlices } from '#renderer/foundation/store.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { type FakeAnswer, installFakeServer } from '#renderer/foundation/testing/fakeServer.ts';
import { sendAIChat, sendAICommandAsChat } from './aiClient.ts';

let answer: FakeAnswer;
let server: ReturnType<typeof installFakeServer>;
const newStore = () => createWindowStore({ ...sharedSlices, creditsReducer });
let store: ReturnType<typeof newStore>;
beforeEach(() => {
  installFakeBridge();
  server = installFakeServer(() => answer);
  store = newStore();
  store.dispatch({ type: 'SET_AI_CREDITS_LEFT', payload: { left: 10 } });
});
const run = () =>
  store.dispatch(sendAICommandAsChat({ command: ' x ', context: { type: 'text', content: 'a' } }));
const chat = () => store.dispatch(sendAIChat({ message: 'x', messageIndex: 2 }));

test('only what has a value is sent', async () => {
  localStorage.setItem('locale', 'pt-BR');
  answer = { body: {} };
  await run();
  expect(server.requests[0]!.body).toEqual({
    command: 'x',
    system: '',
    content: 'a',
    contentHtml: '',
    type: 'text',
    resourceType: 'text',
    editorType: 'text',
    key: 'ai-command',
    uiLanguage: 'pt-br',
    useSegmentation: false,
    segmentCount: 0,
  });
});

test('answers are read in every form that servers give them, and paid from the right balance', async () => {
  answer = { body: { result: { value: 'b', creditsCharged: 3, credits_left: {}, creditsLeft: { ai: 12 } } } };
  expect(await chat()).toMatchObject({ content: 'b', credits_charged: 3, credits_left_ai: 12 });
  expect(store.getState().creditsReducer.credits.aiCredits).toBe(12);
  answer = { body: { data: { content: 'b', credits_charged: 2, company: true } } };
  await run();
  expect(store.getState().creditsReducer.credits.aiCredits).toBe(12);
  answer = { body: { data: { content: 'b', credits_charged: 2 } } };
  await run();
  expect(store.getState().creditsReducer.credits.aiCredits).toBe(10);
});

test('an answer of the chat is kept as it reads, code with its tags', async () => {
  localStorage.setItem('id', '1');
  const bridge = installFakeBridge({
    initResultHistoryForUser: { ok: true, retention: '7d' },
    readResultHistoryRetention: { ok: true, retention: '7d' },
  });
  answer = { body: { data: { content: '<p>Dear <b>Ada</b></p><p>x &lt; y</p>' } } };
  for (const type of ['text', 'code'])
    await store.dispatch(sendAIChat({ message: 'x', context: { type, content: '' } }));
  const kept = () =>
    bridge.payloadsOf('storeResultHistoryEntry').map((entry) => (entry as { outputText: string }).outputText);
  await vi.waitFor(() => expect(kept()).toHaveLength(2));
  expect(kept()).toEqual(['Dear Ada\nx < y', '<p>Dear <b>Ada</b></p><p>x &lt; y</p>']);
});

test.each([
  [{ status: 429, body: { message: 'Busy' } }, 'RATE_LIMITED', 'Busy'],
  ['ECONNABORTED', 'AI_TIMEOUT', 'The AI took too long to answer. Please try again.'],
  [{ status: 501, body: { message: 'Not set up' } }, 'AI_UNAVAILABLE', 'Not set up'],
  ['ERR_NETWORK', 'AI_UNAVAILABLE', 'The AI service is unavailable right now.'],
] as const)('a failure %j is a record too', async (failure, errorCode, content) => {
  answer = failure;
  expect(await run()).toMatchObject({ error: true, errorCode, content });
  expect(await chat()).toMatchObject({ error: true, messageIndex: 2 });
  expect(store.getState().creditsReducer.credits.aiCredits).toBe(10);
});
