import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import { openEventStream, SILENCE_MS } from './openEventStream.ts';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.stop());

const listen = (token: string) => {
  const heard: string[] = [];
  const close = openEventStream(
    `${service.url}/api/v1/secured/sse`,
    { Authorization: `Bearer ${token}` },
    {
      opened: () => void heard.push('opened'),
      event: (name, data) => void heard.push(`${name} ${data}`),
      failed: (status) => void heard.push(`failed ${status}`),
    },
  );
  return { heard, close };
};

test("hears the service's events until its end", async () => {
  const ada = await service.signUp('ada');
  const { heard } = listen(ada.accessToken);
  await expect.poll(() => heard[0]).toBe('opened');
  service.service.events.toAll('resource_changed', { requiresFullSnapshot: false });
  await expect.poll(() => heard).toContain('resource_changed {"requiresFullSnapshot":false}');

  const closed = listen(ada.accessToken);
  await expect.poll(() => closed.heard[0]).toBe('opened');
  // The second stream of a sign-in has replaced the first.
  await expect.poll(() => heard.at(-1)).toBe('failed undefined');
  closed.close();
  const count = closed.heard.length;
  service.service.events.toAll('resource_changed');
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(closed.heard).toHaveLength(count);
});

test('a refusal says so', async () => {
  const { heard } = listen('nobody');
  await expect.poll(() => heard).toEqual(['failed 401']);
});

test('a connection that falls silent counts as lost, though it never ends', async () => {
  vi.useFakeTimers();
  let speak: ReadableStreamDefaultController<Uint8Array> | undefined;
  const body = new ReadableStream<Uint8Array>({
    start: (controller) => {
      speak = controller;
    },
  });
  vi.stubGlobal('fetch', async () => new Response(body));
  const { heard } = listen('token');
  await vi.advanceTimersByTimeAsync(SILENCE_MS - 1);
  speak!.enqueue(new TextEncoder().encode(':\n\n'));
  await vi.advanceTimersByTimeAsync(SILENCE_MS - 1);
  expect(heard).toEqual(['opened']);
  await vi.advanceTimersByTimeAsync(1);
  expect(heard).toEqual(['opened', 'failed undefined']);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});
