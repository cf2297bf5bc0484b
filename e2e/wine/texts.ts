/** Known to both sides: Linux, which presses the keys, and the program under Wine. */
export const SNIPPETS = [
  [';sig', 'Kind regards, Ada Lovelace'],
  [';two', 'The first of two'],
  [';two', 'The second of two'],
] as const;
export const SIGNATURE = SNIPPETS[0][1];

export const HOTKEY = 'F8';
export const AI_KEYS = 'F9';
export const ANSWER = (text: string) => `<${text}>`;
