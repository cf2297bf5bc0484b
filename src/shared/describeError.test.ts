import { expect, test } from 'vitest';
import { describeError } from './describeError.ts';

test.each([
  ['Request failed with status code 400'],
  ['net::ERR_FAILED'],
  ['User Not Found: GET /secured/users/7 404'],
  ['WebSocket disconnected during active PTT - status: open'],
  ['force-release stdin write failed (pipe full/broken)'],
  ['Helper crashed with ACCESS_VIOLATION - code: null (0xC0000005), signal: null'],
  ['SQLITE_CORRUPT: database disk image is malformed'],
])('%s says nothing of anybody', (text) => expect(describeError(text)).toBe(text));

test.each([
  ["ENOENT: no such file or directory, open '/home/ada/My letters/to bob.txt'", 'open …'],
  ['EACCES: permission denied, open C:\\Users\\Ada Lovelace\\x.txt', 'permission denied, open C'],
  [`Unexpected token 'd', "dear "diary"" is not valid JSON`, 'Unexpected token … is not valid JSON'],
  ["Cannot read properties of undefined (reading 'hunter2')", 'undefined (reading …)'],
  ['Could not send https://ada:pw@example.org/a/b?token=abc&x=1', 'Could not send …'],
  ['Authorization: Bearer abc.def', '…'],
  ['jwt eyJhbGciOi.eyJzdWIi.c2ln expired', '… expired'],
  ['Paste failed: Dear Bob, I am leaving on Monday. My PIN is 4711, CVV 123', 'Paste failed: …'],
  ['Invalid value {"iban":"DE02 1203","note":"für Łucja"}', 'Invalid value …'],
  ['Invalid value: дорогой дневник 你好 🙂 !%&$', 'Invalid value: …'],
])('of %s only the story is left', (text, left) => {
  const described = String(describeError(text));
  expect(described).toContain(left.replace(/ C$/, ' …'));
  expect(described).not.toMatch(
    /ada|letters|bob|dear|diary|hunter|example|abc|eyJ|monday|4711|123|iban|DE02|für|дневник|你|🙂|%/i,
  );
  expect(describeError(described)).toBe(described);
});

test('an error keeps its code, its cause and the places in the program', () => {
  const error = Object.assign(new TypeError('dear diary', { cause: new Error('disk full') }), {
    code: 'ENOSPC',
    config: { headers: {} },
    'typed by somebody': 1,
  });
  error.stack = `TypeError: dear\n    at home I cry\n    at async Object.run (file:///C:/Users/Ada%20L/app/index.js:3:14)\n    at /home/ada/x.js:1:2`;
  const described = describeError({ from: 'whisper-paste-failed', error, metadata: { step: 2 } });
  expect(described).toEqual({
    from: 'whisper-paste-failed',
    error: {
      name: 'TypeError',
      message: '…',
      stack: 'at async Object.run (index.js:3:14)\nat (x.js:1:2)',
      cause: expect.objectContaining({ message: 'disk full' }),
      code: 'ENOSPC',
    },
    metadata: { step: 2 },
  });
  expect(describeError(described)).toEqual(described);
});
