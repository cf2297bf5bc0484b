// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';

const EXAMPLES = { short: 's', medium: 'm', long: 'from the main process', full: 'f', iso: 'i' };

/** As in a page that has just been opened. */
const open = async (answer: unknown) => {
  vi.resetModules();
  const bridge = installFakeBridge({ getDateChipExamples: answer as never });
  const module = await import('./dateExamples.ts');
  const { result, rerender } = renderHook(module.useTandrivelDateExamples);
  return { bridge, module, result, rerender, asked: () => bridge.payloadsOf('getDateChipExamples').length };
};

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 11, 22, 9), toFake: ['Date'] }));
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it('shows the main process’s examples, asked for once a day', async () => {
  const { result, rerender, asked } = await open({ locale: 'en-GB', examples: { today: EXAMPLES } });
  // Month names may still change: only these two are sure.
  expect(result.current.today).toMatchObject({ iso: '2026-12-22', long: '' });
  await act(async () => {});
  expect(result.current.today?.long).toBe('from the main process');
  rerender();
  expect(asked()).toBe(1);

  vi.setSystemTime(new Date(2026, 11, 23, 0, 1));
  await act(async () => rerender());
  expect(asked()).toBe(2);
});

it.each([
  ['no answer', undefined],
  ['an unusable one', { locale: 'en' }],
  [
    'a failure',
    () => {
      throw new Error('no handler');
    },
  ],
])('makes up its own after %s, and does not ask again', async (_, answer) => {
  const { module, result, rerender, asked } = await open(answer);
  await act(async () => {});
  expect(result.current.tomorrow).toMatchObject({ iso: '2026-12-23', long: expect.stringContaining('23') });
  expect(module.tandrivelDateLocaleFromMain()).toEqual({ known: true, locale: undefined });
  rerender();
  expect(asked()).toBe(1);
});
