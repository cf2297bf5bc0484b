import { expect } from 'vitest';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';
import type { Display } from './display.ts';
import type { MatcherProcess } from './matcher.ts';
import type { Target } from './targets.ts';
import { typeText } from './typist.ts';

const LETTERS = [...'abcdefghijklmnopqrstuvwxyz'];
/** ";aa" gives "0.", ";ab" gives "1." and so on. */
export const MANY_SNIPPETS = Array.from(
  { length: 200 },
  (_, index) => [`;${LETTERS[Math.floor(index / 26)]}${LETTERS[index % 26]}`, `${index}.`] as const,
);

/** Reads the field until it holds the text, or does not any more. */
export const textOf = async (target: Target, expected: string): Promise<string> => {
  let text = '';
  // An editor is asked by a shortcut, and a trigger that a busy computer hears of together with one is left alone.
  await pause(200);
  await waitUntil(
    async () => {
      text = (await target.text()).trimEnd();
      return text === expected.trimEnd();
    },
    100,
    3000,
  );
  return text;
};

/** Types the triggers back to back: all fire, each once and in order. */
export const typeTriggers = async (
  display: Display,
  matcher: MatcherProcess,
  target: Target,
  snippets: typeof MANY_SNIPPETS,
  wordsAMinute: number,
): Promise<void> => {
  await matcher.load([...snippets]);
  const { diagnostics: before } = await matcher.read();
  await target.focus();
  await typeText(display, snippets.map(([trigger]) => `${trigger} `).join(''), wordsAMinute);
  const expected = snippets.map(([, value]) => `${value} `).join('');
  expect(await textOf(target, expected)).toBe(expected.trimEnd());
  const { fired, diagnostics } = await matcher.read();
  expect(fired).toEqual(snippets.map((_, index) => index + 1));
  expect(diagnostics.matches).toBe(Number(before.matches) + snippets.length);
  expect(diagnostics).toMatchObject({ misses: 0, pasteInFlight: false });
};
