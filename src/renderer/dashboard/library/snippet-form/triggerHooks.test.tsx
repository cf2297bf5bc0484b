// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { configureStore } from '#renderer/dashboard/data/stores.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { installFakeBridge } from '#renderer/foundation/testing/fakeBridge.ts';
import { displayTriggerOf } from '#renderer/snippets/displayTriggerOf.ts';
import type { ExpansionReadinessSnapshot } from '#shared/records.ts';
import { useLibraryTriggerLiterals } from './useLibraryTriggerLiterals.ts';
import { useUntypeableKeyChar } from './useUntypeableKeyChar.ts';

// One for all tests: a page listens for changes of its keyboard only once.
const bridge = installFakeBridge();
const store = configureStore();
const wrapper = ({ children }: { children: ReactNode }) => <Provider store={store}>{children}</Provider>;
const asked = () => bridge.payloadsOf('checkCanTypeChar').join('');
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

beforeEach(() => {
  vi.useFakeTimers();
  bridge.messages.length = 0;
});
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

const watch = (text: string, isChecked = true) =>
  renderHook(({ text, isChecked }) => useUntypeableKeyChar(text, isChecked), {
    wrapper,
    initialProps: { text, isChecked },
  });

test('a key typed quickly is looked at once, up to the first character that the keyboard lacks', async () => {
  bridge.answers.checkCanTypeChar = (character) => ({ ß: false, é: null })[character] ?? true;
  const { result, rerender } = watch('a');
  await pass(200);
  rerender({ text: 'aaéßz', isChecked: true });
  await pass(249);
  expect(asked()).toBe('');
  await pass(1);
  expect(asked()).toBe('aéß');
  expect(result.current?.char).toBe('ß');
  rerender({ text: 'aaéßz', isChecked: false });
  expect(result.current).toBeNull();
});

test('another layout, or coming back to the window, is looked at anew', async () => {
  bridge.answers.checkCanTypeChar = false;
  const { result } = watch('é');
  await pass(250);
  expect(result.current?.char).toBe('é');
  bridge.answers.checkCanTypeChar = true;
  act(() => bridge.emit('ExpansionReadinessChanged', { layoutId: 'fr' } as ExpansionReadinessSnapshot));
  await pass(250);
  expect(result.current).toBeNull();
  bridge.answers.checkCanTypeChar = false;
  act(() => void window.dispatchEvent(new Event('focus')));
  await pass(0);
  expect(result.current?.char).toBe('é');
});

test('what another installed layout types is told apart', async () => {
  Object.assign(bridge.answers, { checkCanTypeChar: false, checkCanTypeWordOnAnyLayout: true });
  const { result } = watch('ü');
  await pass(250);
  expect(result.current).toEqual({ char: 'ü', elsewhere: true });
});

test('an answer about an earlier text is dropped', async () => {
  const answers: ((canType: boolean) => void)[] = [];
  bridge.answers.checkCanTypeChar = () => new Promise((resolve) => answers.push(resolve));
  const { result, rerender } = watch('é');
  await pass(250);
  rerender({ text: 'a', isChecked: true });
  await pass(250);
  answers[1]?.(true);
  answers[0]?.(false);
  await pass(0);
  expect(result.current).toBeNull();
});

test('the library lists the triggers of all other snippets', async () => {
  bridge.answers.listCachedTriggerKeys = [
    { id: 42, key: 'sig', prefix: ';' },
    { id: 7, key: 'addr', prefix: null },
  ];
  const { result } = renderHook(() => useLibraryTriggerLiterals('42'));
  expect(result.current).toEqual([]);
  await pass(0);
  expect(result.current).toEqual(['addr']);
});

test('a trigger shows as it has to be typed', () => {
  const rows = [
    { id: 1, key: 'sig', prefix: ';' },
    { id: 2, key: 'sig', prefix: '/' },
    { id: 3, key: 'addr', prefix: ';' },
  ];
  const shown = () => rows.map((row) => displayTriggerOf(row, rows));
  localStorage.setItem('triggerDisplayCache', 'damaged');
  expect(shown()).toEqual([';sig', '/sig', ';addr']);
  authService.refreshLocalStorage({ triggersState: { activationMode: 'hotkey' } });
  expect(shown()).toEqual([';sig', '/sig', 'addr']);
  authService.refreshLocalStorage({ triggersState: {} });
  expect(shown()).toEqual([';sig', '/sig', ';addr']);
});
