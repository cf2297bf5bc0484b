// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { staticT } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { contrastFilm, importFilm, isRightToLeft, singleFilm } from './films.ts';
import { TypingDemo } from './TypingDemo.tsx';
import { WelcomeLanguageSelect } from './WelcomeLanguageSelect.tsx';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));

test('the films keep their times', () => {
  const times = ({ frames, length }: { frames: readonly { at: number }[]; length: number }) => [
    ...frames.map(({ at }) => at),
    length,
  ];
  expect(times(singleFilm('hello'))).toEqual([0, 100, 200, 300, 400, 500, 1100, 1800, 3850]);
  const contrast = contrastFilm(';hello', 'hello');
  expect(contrast.frames.filter(({ picture }) => picture.flash).map(({ at }) => at)).toEqual([1600, 5100]);
  expect(contrast.frames.find(({ picture }) => !picture.withPrefix)?.at).toBe(3400);
  expect(contrast.length).toBe(7850);
  expect(times(importFilm(5))).toEqual([0, 420, 820, 1220, 1620, 2020, 4540]);
});

test('an emoji is one key; only scripts that run to the left turn the window', () => {
  expect(singleFilm('👋').frames.map(({ picture }) => picture.typed)).toEqual(['', '👋', '👋', '👋']);
  expect(['مرحبا', 'שלום', 'नमस्ते', 'hello'].map(isRightToLeft)).toEqual([true, true, false, false]);
});

test('the word becomes its text, again and again, and another word starts afresh', async () => {
  const demo = (word: string) => (
    <TypingDemo nativeAbbrev={word} nativeValue="A whole message" expandedCaption="Done." />
  );
  const { rerender, unmount } = render(demo(''));
  await pass(500);
  expect(screen.getByRole('status').textContent).toBe('type hello');
  await pass(600);
  expect(screen.getByText('A whole message')).toBeTruthy();
  await pass(2750);
  expect(screen.queryByText('A whole message')).toBeNull();
  rerender(demo('hi'));
  await pass(200);
  expect(screen.getByText(/^hi/, { selector: 'div' })).toBeTruthy();
  unmount();
  expect(vi.getTimerCount()).toBe(0);
});

test('without a loop the last picture stays', async () => {
  const draw = vi.fn(() => null);
  render(<TypingDemo nativeAbbrev=";a" contrastWord="a" nativeValue="Text" loop={false} render={draw} />);
  await pass(60_000);
  expect(draw).toHaveBeenLastCalledWith(
    expect.objectContaining({ text: 'Text', expanded: true, flash: false }),
  );
  expect(vi.getTimerCount()).toBe(0);
});

test('a language that the list lacks shows its code', () => {
  const t = (key: TextKey) => staticT('en', key);
  const { rerender } = render(<WelcomeLanguageSelect t={t} locale="xx" onChange={() => {}} />);
  expect(screen.getByRole('combobox').textContent).toContain('xx');
  rerender(<WelcomeLanguageSelect t={t} locale="de" onChange={() => {}} />);
  expect(screen.getByRole('combobox', { name: 'Language' }).textContent).toContain('Deutsch');
});
