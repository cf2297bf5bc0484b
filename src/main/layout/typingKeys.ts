/** The 48 keys of the typing block, as each system and the keyboard hook number them. */
export interface TypingKey {
  /** PC set-1 scan code. */
  hook: number;
  mac: number;
  x11: number;
  /** What it types on a US keyboard; the user knows the key by it. */
  label: string;
}

const ROWS: [firstHook: number, labels: string, mac: number[]][] = [
  [2, '1234567890-=', [18, 19, 20, 21, 23, 22, 26, 28, 25, 29, 27, 24]],
  [16, 'qwertyuiop[]', [12, 13, 14, 15, 17, 16, 32, 34, 31, 35, 33, 30]],
  [30, "asdfghjkl;'`", [0, 1, 2, 3, 5, 4, 38, 40, 37, 41, 39, 50]],
  [43, '\\zxcvbnm,./', [42, 6, 7, 8, 9, 11, 45, 46, 43, 47, 44]],
  [57, ' ', [49]],
];

export const TYPING_KEYS: readonly TypingKey[] = ROWS.flatMap(([firstHook, labels, mac]) =>
  [...labels].map((label, index) => {
    const hook = firstHook + index;
    return { hook, mac: mac[index]!, x11: hook + 8, label };
  }),
);
