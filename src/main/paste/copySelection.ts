import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import { waitUntil } from '#shared/waitUntil.ts';

const POLL_MS = 5;
const SETTLES_MS = 20;

const INVISIBLE = ['\u200b', '\u200c', '\u200d', '\ufeff'];
const ALL_INVISIBLE = new RegExp(INVISIBLE.join('|'), 'g');

/** Nothing that a user could have copied, and nothing to see should it ever be pasted. */
export const buildClipboardProbe = (random: () => number = Math.random): string =>
  Array.from({ length: 32 }, () => INVISIBLE[Math.floor(random() * INVISIBLE.length)]).join('');

export const withoutProbeSigns = (text: string): string => text.replace(ALL_INVISIBLE, '');

/**
 * Has the application in front copy what is selected there, and answers the text; null when it copied nothing. The
 * user's own clipboard is on loan meanwhile.
 */
export const copySelection = async (
  clipboard: ClipboardPort,
  loan: ClipboardLoan,
  { press, limitMs }: { press(): void | Promise<void>; limitMs: number },
): Promise<string | null> => {
  const probe = buildClipboardProbe();
  const read = () => clipboard.readText().catch(() => probe);
  // Where copies are counted, nothing has to be written first to know one.
  const before = loan.changes();
  if (before === null) await loan.write({ text: probe });
  await press();
  let copied = probe;
  const hasChanged = async () => {
    if (before !== null && loan.changes() === before) return false;
    copied = await read();
    return copied !== probe && copied !== '';
  };
  if (!(await waitUntil(hasChanged, POLL_MS, limitMs))) return null;
  // Some applications write in two steps.
  await new Promise((resolve) => setTimeout(resolve, SETTLES_MS));
  const at = loan.changes();
  const settled = await read();
  loan.claim(settled, at);
  const text = withoutProbeSigns(settled);
  return settled === copied && text.trim() !== '' ? text : null;
};
