import { expect, test } from 'vitest';
import { fakeClipboard } from '../ports/clipboard.fake.ts';
import { createUserClipboard } from './userClipboard.ts';

test('what was read when a trigger began serves its snippet, unless somebody has copied since', async () => {
  const clipboard = fakeClipboard({ text: 'first' });
  let changes = 0;
  const userClipboard = createUserClipboard(clipboard, { count: () => changes, copiersSince: () => [] });

  userClipboard.foresee();
  await Promise.resolve();
  // The application that copied hangs now.
  clipboard.failReads = true;
  const loan = await userClipboard.borrow();
  expect(loan.userText).toBe('first');
  loan.keep();

  clipboard.failReads = false;
  userClipboard.foresee();
  clipboard.content = { ...clipboard.content, text: 'second' };
  changes += 1;
  expect((await userClipboard.borrow()).userText).toBe('second');
});
