import { expect, test } from 'vitest';
import { fakeClipboard } from '../ports/clipboard.fake.ts';
import type { ClipboardContent } from '../ports/clipboard.ts';
import { noKeyHold } from '../ports/keyHold.ts';
import { PASTE_MARKER } from './clipboardSnapshot.ts';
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

test('a password comes back as one, unless its owner wanted to clear it meanwhile', async () => {
  const [manager, program] = [7, 8];
  const copiers = [manager];
  // Told only once somebody asks. The manager has pasted something before.
  let hasNews = true;
  let heardAt = 0;
  const hasReadSince = (client: number, time: number) => {
    if (hasNews) heardAt = performance.now();
    hasNews = false;
    return client === manager && heardAt > time;
  };
  const clipboard = fakeClipboard({ text: 'pass', isSecret: true });
  const write = clipboard.write;
  clipboard.write = (...content) => {
    copiers.push(program);
    return write(...content);
  };
  const userClipboard = createUserClipboard(
    clipboard,
    { count: () => copiers.length, copiersSince: (count) => copiers.slice(count) },
    { ...noKeyHold, hasReadSince },
  );
  const expand = async (isLookedFor = false) => {
    const loan = await userClipboard.borrow();
    await loan.write({ text: 'snippet' });
    hasNews ||= isLookedFor;
    loan.returnLater('');
    await userClipboard.flushPendingClipboardRestore();
    const { text, isSecret } = clipboard.content;
    return { text, isSecret };
  };
  expect(await expand()).toEqual({ text: 'pass', isSecret: true });
  // By now it was the program itself that copied last.
  expect(await expand(true)).toEqual({ text: '', isSecret: undefined });
});

/** Who copied is known, as on X11. */
const countedClipboard = (copied: Partial<ClipboardContent>) => {
  const [writer, program, nobody] = [7, 8, 0];
  const copiers = [writer];
  const clipboard = fakeClipboard(copied);
  const write = clipboard.write;
  clipboard.write = (...content) => {
    copiers.push(program);
    return write(...content);
  };
  const userClipboard = createUserClipboard(clipboard, {
    count: () => copiers.length,
    copiersSince: (count) => copiers.slice(count),
  });
  const clear = () => {
    copiers.push(nobody);
    return write({});
  };
  return { clipboard, userClipboard, writer, copiers, clear };
};

test.each([
  [{ text: 'copied' }, 'copied'],
  // Its manager has cleared it.
  [{ text: 'pass', isSecret: true }, ''],
])('an application may clear what it has copied for the program: %o', async (copied, back) => {
  const { clipboard, userClipboard, writer, copiers, clear } = countedClipboard(copied);
  const loan = await userClipboard.borrow();
  await loan.write({ text: 'probe' });
  copiers.push(writer);
  await clear();
  await loan.write({ text: 'second probe' });
  // This time it was read before.
  copiers.push(writer);
  loan.claim('selected');
  await clear();
  loan.returnLater('');
  await userClipboard.flushPendingClipboardRestore();
  expect(clipboard.content.text).toBe(back);
});

test.each([
  ['a snippet', ''],
  // Whoever is told to copy may clear it instead.
  [`${PASTE_MARKER}1__`, 'copied'],
])('who clears %o means the copy of the user, unless it lay there to be replaced', async (text, back) => {
  const { clipboard, userClipboard, clear } = countedClipboard({ text: 'copied' });
  const loan = await userClipboard.borrow();
  await loan.write({ text });
  await clear();
  loan.returnLater('');
  await userClipboard.flushPendingClipboardRestore();
  expect(clipboard.content.text).toBe(back);
});

test('what is left for the user is no secret, or the next snippet would take it for a password', async () => {
  const clipboard = fakeClipboard({ text: 'copied' });
  const userClipboard = createUserClipboard(clipboard);
  const loan = await userClipboard.borrow();
  await loan.write({ text: 'an answer' });
  expect(clipboard.content.isSecret).toBe(true);
  await loan.keep({ text: 'an answer' });
  expect(clipboard.content).toEqual({ text: 'an answer', html: '', rtf: '', image: null });
});
