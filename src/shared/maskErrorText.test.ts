import { expect, test } from 'vitest';
import { maskErrorText } from './maskErrorText.ts';

test.each([
  ['at run (file:///C:/Users/Ada%20L/app/index.js:3:14)', 'at run (…/index.js:3:14)'],
  ['at C:\\Users\\Ada Lovelace\\app\\x.js:3', 'at …/x.js:3'],
  [
    "ENOENT: no such file or directory, open '/home/ada/My letters/to bob.txt'",
    "ENOENT: no such file or directory, open '…/to bob.txt'",
  ],
  ['Request failed: /secured/users/7', 'Request failed: /secured/users/7'],
  ['https://example.org/a/b?token=abc&x=1', 'https://example.org/a/b?token=[secret]&x=1'],
  ['Authorization: Bearer abc.def', 'Authorization: Bearer [token]'],
  ['jwt eyJhbGciOi.eyJzdWIi.c2ln expired', 'jwt [token] expired'],
  [`Unexpected token 'd', "dear diary" is not valid JSON`, "Unexpected token 'd', … is not valid JSON"],
])('%s becomes %s', (text, masked) => expect(maskErrorText(text)).toBe(masked));
