import type { Display } from './display.ts';

/** In typing speeds a word is five characters. */
const CHARACTERS_A_WORD = 5;

const KEYSYMS = new Map([
  [' ', 'space'],
  [';', 'semicolon'],
  [',', 'comma'],
  ['.', 'period'],
  ['\n', 'Return'],
]);

/** Presses the keys of the text at a steady speed, and answers the speed that was reached, in words a minute. */
export const typeText = async (display: Display, text: string, wordsAMinute: number): Promise<number> => {
  const msPerKey = 60_000 / (wordsAMinute * CHARACTERS_A_WORD);
  const keys = [...text].map((char) => KEYSYMS.get(char) ?? char);
  const startedAt = performance.now();
  await display.tool('xdotool', 'key', '--delay', String(Math.round(msPerKey)), ...keys);
  return (text.length / CHARACTERS_A_WORD / (performance.now() - startedAt)) * 60_000;
};
