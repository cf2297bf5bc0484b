import { emptyClipboardSnapshot } from '#main/output/clipboardSnapshot.ts';
import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import type { ClipboardChanges, ClipboardPort } from '#main/ports/clipboard.ts';
import { waitUntil } from '#shared/waitUntil.ts';

/** Short, since who copies in the same moment loses the clipboard to the application. */
const POLL_MS = 1;
const SETTLES_MS = 20;
const COPIES_LATE_MS = 100;
/** Whoever waits for the word has given up by then. */
const HANGS_MS = 5000;

const INVISIBLE = ['\u200b', '\u200c', '\u200d', '\ufeff'];
const ALL_INVISIBLE = new RegExp(INVISIBLE.join('|'), 'g');

/** Nothing that a user could have copied, and nothing to see should it ever be pasted. */
const buildClipboardProbe = (random: () => number = Math.random): string =>
  Array.from({ length: 32 }, () => INVISIBLE[Math.floor(random() * INVISIBLE.length)]).join('');

const withoutProbeSigns = (text: string): string => text.replace(ALL_INVISIBLE, '');

/** Null when something else took its place meanwhile. */
const readWhole = async (clipboard: ClipboardPort, changes: ClipboardChanges) => {
  const at = changes.count();
  const text = await clipboard.readText().catch(() => '');
  if (changes.count() !== at) return null;
  const rich = await clipboard.readRich();
  return { ...emptyClipboardSnapshot(), text, ...(changes.count() === at && rich) };
};

interface Copying {
  /** Answers how to ask whether the application has read the keys. */
  press(): Promise<() => boolean>;
  /** How long the application may take to copy once it has read the keys. */
  limitMs: number;
  /** The application that is to copy, as X11 numbers its clients. */
  client?: number | null;
  /** How often the keys copy, where something is selected each time. */
  copies?: number;
}

/**
 * Has the application in front copy what is selected there, and answers the text, which may be blanks; null when it copied nothing. The
 * user's own clipboard is on loan meanwhile.
 */
export const copySelection = async (
  clipboard: ClipboardPort,
  loan: ClipboardLoan,
  { press, limitMs, client = null, copies = 1 }: Copying,
): Promise<string | null> => {
  const probe = buildClipboardProbe();
  const read = () => clipboard.readText().catch(() => probe);
  const { changes } = loan;
  await loan.refresh();
  // Where copies are counted, nothing has to be written first to know one.
  const before = changes.count();
  if (before === null) await loan.write({ text: probe });
  const isAwake = await press();
  let copied = probe;
  const hasChanged = async () => {
    if (before !== null && changes.count() === before) return false;
    copied = await read();
    return copied !== probe && copied !== '';
  };
  const untilCopied = async () => {
    let isIn = false;
    const hasCopiedOrAwake = async () => {
      isIn = await hasChanged();
      return isIn || isAwake();
    };
    if (!(await waitUntil(hasCopiedOrAwake, POLL_MS, HANGS_MS))) {
      if (client !== null) loan.claimNextOf(client);
      return false;
    }
    return isIn || waitUntil(hasChanged, POLL_MS, limitMs);
  };
  if (!(await untilCopied())) return null;
  if (before !== null && copies > 1) {
    await waitUntil(() => changes.count()! - before >= copies, POLL_MS, COPIES_LATE_MS);
    copied = await read();
  }

  const copiers = () => (before === null ? [] : changes.copiersSince(before));
  if (client !== null && copiers().length > 0 && copiers().at(-1) !== client) {
    // Either the user's copy from elsewhere came in between, or the application has another client for its copies.
    const others = await readWhole(clipboard, changes);
    if (await waitUntil(() => copiers().includes(client), POLL_MS, COPIES_LATE_MS)) {
      if (copiers().at(-1) !== client) return null;
      if (others) loan.keepForUser(others);
      copied = await read();
    }
  }
  // Some applications write in two steps.
  await new Promise((resolve) => setTimeout(resolve, SETTLES_MS));
  const at = changes.count();
  let settled = await read();
  // By now somebody else may have copied: that is the user's, and the word is known.
  const isReplaced = client !== null && copiers().includes(client) && copiers().at(-1) !== client;
  if (isReplaced) settled = copied;
  else loan.claim(settled, at);
  const text = withoutProbeSigns(settled);
  return settled === copied && text !== '' ? text : null;
};
