/** X11 names most characters outside Latin-1 by numbers of its own, older than Unicode. */

/** First keysym, first code point, count: alphabets that both number in the same order. */
const ALPHABETS = [
  ...[
    [0x4de, 0x309b, 2],
    [0x5ac, 0x60c, 1],
    [0x5bb, 0x61b, 1],
    [0x5bf, 0x61f, 1],
    [0x5c1, 0x621, 26],
  ],
  ...[
    [0x5e0, 0x640, 19],
    [0x7c1, 0x391, 17],
    [0x7e1, 0x3b1, 17],
    [0xce0, 0x5d0, 27],
    [0xda1, 0xe01, 58],
  ],
  ...[
    [0xddf, 0xe3f, 15],
    [0xdf0, 0xe50, 10],
    [0xea1, 0x3131, 51],
    [0xed4, 0x11a8, 27],
    [0xef8, 0x11eb, 1],
  ],
  ...[
    [0xef9, 0x11f0, 1],
    [0xefa, 0x11f9, 1],
  ],
] as [number, number, number][];

/** The first keysym of each row, and its characters. */
const ROWS = `
  1a1:Ą˘Ł 1a5:ĽŚ 1a9:ŠŞŤŹ 1ae:ŽŻ 1b1:ą˛ł 1b5:ľśˇ 1b9:šşťź˝žżŔ 1c3:Ă 1c5:ĹĆ 1c8:Č 1ca:Ę 1cc:Ě 1cf:ĎĐŃŇ 1d5:Ő
  1d8:ŘŮ 1db:Ű 1de:Ţ 1e0:ŕ 1e3:ă 1e5:ĺć 1e8:č 1ea:ę 1ec:ě 1ef:ďđńň 1f5:ő 1f8:řů 1fb:ű 1fe:ţ˙ 2a1:Ħ 2a6:Ĥ
  2a9:İ 2ab:ĞĴ 2b1:ħ 2b6:ĥ 2b9:ı 2bb:ğĵ 2c5:ĊĈ 2d5:Ġ 2d8:Ĝ 2dd:ŬŜ 2e5:ċĉ 2f5:ġ 2f8:ĝ 2fd:ŭŝ 3a2:ĸŖ 3a5:ĨĻ
  3aa:ĒĢŦ 3b3:ŗ 3b5:ĩļ 3ba:ēģŧŊ 3bf:ŋĀ 3c7:Į 3cc:Ė 3cf:Ī 3d1:ŅŌĶ 3d9:Ų 3dd:ŨŪ 3e0:ā 3e7:į 3ec:ė 3ef:ī
  3f1:ņōķ 3f9:ų 3fd:ũū 47e:‾
  4a1:。「」、・ヲァィゥェォャュョッーアイウエオカキクケコサシスセソタチツテトナニヌネノハヒフヘホマミムメモヤユヨラリルレロワン
  6a1:ђѓёєѕіїјљњћќґўџ№ЂЃЁЄЅІЇЈЉЊЋЌҐЎЏюабцдефгхийклмнопярстужвьызшэщчъЮАБЦДЕФГХИЙКЛМНОПЯРСТУЖВЬЫЗШЭЩЧЪ
  7a1:ΆΈΉΊΪ 7a7:ΌΎΫ 7ab:Ώ 7ae:΅― 7b1:άέήίϊΐόύϋΰώ 7d2:Σ 7d4:ΤΥΦΧΨΩ 7f2:σςτυφχψω 8a1:⎷┌─⌠⌡│⎡⎣⎤⎦⎛⎝⎞⎠⎨⎬
  8bc:≤≠≥∫∴∝∞ 8c5:∇ 8c8:∼≃ 8cd:⇔⇒≡ 8d6:√ 8da:⊂⊃∩∪∧∨ 8ef:∂ 8f6:ƒ 8fb:←↑→↓ 9e0:◆▒␉␌␍␊ 9e8:␤␋┘┐┌└┼⎺⎻─⎼⎽├┤┴┬│
  aa1:\u2003\u2002\u2004\u2005\u2007\u2008\u2009\u200a—– aac:␣ aae:…‥⅓⅔⅕⅖⅗⅘⅙⅚℅ abb:‒〈.〉 ac3:⅛⅜⅝⅞ ac9:™☓
  acc:◁▷○▯‘’“”℞‰′″ ad9:✝ adb:▬◀▶●▮◦▫▭△▽☆•▪▲▼☜☞♣♦♥ af0:✠†‡✓✗♯♭♂♀☎⌕℗‸‚„ ba3:< ba6:> ba8:∨∧ bc0:¯ bc2:⊤∩⌊
  bc6:_ bca:∘ bcc:⎕ bce:⊥○ bd3:⌈ bd6:∪ bd8:⊃ bda:⊂ bdc:⊣ bfc:⊢ cdf:‗ eef:ㅭㅱㅸㅿㆁㆄㆆㆍㆎ eff:₩ 13bc:ŒœŸ 20ac:€`;

const FIRST_UNICODE_KEYSYM = 0x1000000;
const LAST_CODE_POINT = 0x10ffff;

const buildTable = () => {
  const table = new Map<number, number>();
  for (const [keysym, codePoint, count] of ALPHABETS) {
    for (let index = 0; index < count; index += 1) table.set(keysym + index, codePoint + index);
  }
  for (const row of ROWS.trim().split(/[ \n]+/)) {
    const colon = row.indexOf(':');
    const first = Number.parseInt(row.slice(0, colon), 16);
    for (const [index, char] of [...row.slice(colon + 1)].entries()) {
      table.set(first + index, char.codePointAt(0)!);
    }
  }
  return table;
};

let table: ReadonlyMap<number, number> | undefined;

/** The code point that a keysym types; 0 when it types none. */
export const keysymToUnicode = (keysym: number): number => {
  if ((keysym >= 0x20 && keysym <= 0x7e) || (keysym >= 0xa0 && keysym <= 0xff)) return keysym;
  if (keysym >= FIRST_UNICODE_KEYSYM) {
    const codePoint = keysym - FIRST_UNICODE_KEYSYM;
    return codePoint <= LAST_CODE_POINT ? codePoint : 0;
  }
  table ??= buildTable();
  return table.get(keysym) ?? 0;
};
