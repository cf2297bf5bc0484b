/** Reads what is marked in the application in front, by copying it; the user's own clipboard comes back. */

import { logger } from '#main/log.ts';
import { PASTE_MARKER } from '#main/output/clipboardSnapshot.ts';
import { type CopyingKeys, copyChord } from '#main/output/copyChord.ts';
import type { Output } from '#main/output/output.ts';
import type { ClipboardLoan } from '#main/output/userClipboard.ts';
import { hotkeyKeys } from '#main/paste/hotkeyKeys.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import type { ForegroundWindow } from '#main/ports/foregroundWindow.ts';
import type { KeySender } from '#main/ports/keySender.ts';
import { pause } from '#shared/pause.ts';
import { waitUntil } from '#shared/waitUntil.ts';

const log = logger('copySelectedText');

const ATTEMPTS = 3;
const POLL_MS = 20;
/** A busy application copies late; one in which nothing is marked must not keep the window away for long. */
const COPIED_WITHIN_MS = [1000, 700, 500];
const BETWEEN_MS = 200;
const AFTER_ERROR_MS = 300;
const AGAIN_WITHIN_MS = 300;
const RICH_STEP_MS = 40;
const RICH_WITHIN_MS = 320;
const MAX_LINE_END = 50;
/** What the user types on would take the place of the marked text, until the command's window has the keyboard. */
const KEYS_WAIT_MS = 1000;
export const OUTER_BREAKS = /^[\r\n]+|(?<![\r\n])[\r\n]+$/g;

export interface Selection {
  text: string;
  html: string;
  rtf: string;
}
const NOTHING: Selection = { text: '', html: '', rtf: '' };

interface SelectionNeeds extends CopyingKeys {
  /** The shortcut's own keys are still down at first: with Shift, Ctrl+C opens a browser's developer tools. */
  keysReleased(): Promise<void>;
  clipboard: ClipboardPort;
  keys: KeySender;
  foreground: Pick<ForegroundWindow, 'captureForegroundWindow' | 'foregroundIsExactWindow'>;
  output: Pick<Output, 'borrow' | 'flushPendingClipboardRestore' | 'waylandInject' | 'pressThenHold'>;
  isForegroundTerminal(): boolean;
  /** The one in front holds cells. */
  arrowsLeaveCell(): boolean;
}

/** Lies on the clipboard until the application has copied; whoever finds it there knows that it is no text. */
const newMarker = () => `${PASTE_MARKER}${Date.now()}_${Math.random().toString(36).slice(2)}__`;

const isCopied = (text: string) => Boolean(text.trim()) && !text.includes(PASTE_MARKER);

/** A run of blanks with a line break at the end: the selection went past the end of its line. */
const lineEndOf = (text: string): number => {
  const end = /[ \t\r\n]*$/.exec(text.slice(-MAX_LINE_END - 1))![0];
  return end.includes('\n') && end.length <= MAX_LINE_END ? end.length : 0;
};

/**
 * Some histories of copies put back what lay there before when an application is slow to tell them what it has copied. It
 * was never marked, and may be a password.
 */
const isPutBack = ({ changes, userText }: ClipboardLoan, text: string, before: number | null): boolean =>
  before !== null && text === userText && changes.copiersSince(before).length > 1;

/** As one copies a cell, not a part of its text. */
const isCell = (html: string): boolean => /<table\b/i.test(html);

interface Wanted {
  /** The shortcut that was pressed for it, whose keys may still be down. */
  accelerator?: string;
  /** The program's own window is in front: it copies at once, and what other applications have marked is known. */
  inOwnWindow?: boolean;
}

export const createCopySelectedText = (needs: SelectionNeeds): ((wanted?: Wanted) => Promise<Selection>) => {
  const { platform, clipboard, keys, output, foreground, isForegroundTerminal, keysReleased } = needs;
  const wayland = output.waylandInject;

  const pressCopy = (inOwnWindow: boolean, isVain: () => boolean) => {
    const chord = copyChord(needs, isForegroundTerminal());
    if (platform !== 'linux' || inOwnWindow) return keys.tap(...chord);
    const target = foreground.captureForegroundWindow();
    const began = performance.now();
    const isOver = () =>
      isVain() ||
      performance.now() - began >= KEYS_WAIT_MS ||
      foreground.foregroundIsExactWindow(target) === false;
    output.pressThenHold(target, () => keys.tap(...chord), isOver);
  };

  /** Answers the text that the application has copied, or nothing. */
  const copy = async (loan: ClipboardLoan, withinMs: number, inOwnWindow: boolean): Promise<string> => {
    let isVain = false;
    await loan.write({ text: newMarker() });
    const before = loan.changes.count();
    const byHelper = wayland.isActive() ? wayland.copyOnClearTracked() : undefined;
    if (byHelper) await byHelper;
    else {
      await keysReleased();
      pressCopy(inOwnWindow, () => isVain);
    }
    let text = '';
    const hasCopied = async () => {
      text = await clipboard.readText();
      return isCopied(text);
    };
    isVain = !(await waitUntil(hasCopied, POLL_MS, withinMs)) || isPutBack(loan, text, before);
    if (isVain) return '';
    loan.claim(text);
    return text;
  };

  const readFormats = async () => {
    const { html, rtf } = await clipboard.readRich();
    // Office suites end it as C does a text.
    return { html: html.replace(/\0+$/, ''), rtf };
  };

  const readRich = async () => {
    let { html, rtf } = await readFormats();
    if (platform !== 'darwin' || html || rtf) return { html, rtf };
    // On macOS the formats arrive one after the other.
    const hasRich = async () => {
      ({ html, rtf } = await readFormats());
      return Boolean(html || rtf);
    };
    await waitUntil(hasRich, RICH_STEP_MS, RICH_WITHIN_MS);
    return { html, rtf };
  };

  const moveEnd = (key: 'left' | 'right', times: number) => {
    if (wayland.isActive()) {
      for (let count = 0; count < times; count += 1) wayland.key(`shift+${key}`);
      return;
    }
    // All at once: the user may be letting go of the shortcut's Shift just now, and the selection would be lost.
    keys.tapAll(...Array.from({ length: times }, () => ['leftShift', key] as const));
  };

  /** Gives the line break behind the marked text back to the document, or the answer would swallow it. */
  const withoutLineEnd = async (
    loan: ClipboardLoan,
    first: Selection,
    inOwnWindow: boolean,
  ): Promise<Selection> => {
    const past = platform === 'linux' ? lineEndOf(first.text) : 0;
    if (!past) return first;
    try {
      moveEnd('left', past);
      const text = await copy(loan, AGAIN_WITHIN_MS, inOwnWindow);
      if (text && text.length < first.text.length && first.text.startsWith(text))
        return { text, ...(await readRich()) };
      // The selection was made from its end to its beginning: it has grown at the other side.
      moveEnd('right', past);
    } catch (error) {
      log.warn('the end of the selection stays as it is:', error);
    }
    return first;
  };

  /** A copied cell stays marked as such: the next Enter would paste whatever lies on the clipboard by then over it. */
  const endCopying = ({ html }: Selection) => {
    if (needs.arrowsLeaveCell() && isCell(html)) keys.tap('escape');
  };

  const tryToCopy = async (loan: ClipboardLoan, inOwnWindow: boolean): Promise<Selection> => {
    for (let attempt = 0; attempt < (inOwnWindow ? 1 : ATTEMPTS); attempt += 1) {
      if (attempt) await pause(BETWEEN_MS);
      try {
        const text = await copy(loan, COPIED_WITHIN_MS[attempt]!, inOwnWindow);
        if (!text) continue;
        const selection = await withoutLineEnd(loan, { text, ...(await readRich()) }, inOwnWindow);
        endCopying(selection);
        return selection;
      } catch (error) {
        log.warn('copying failed:', error);
        await pause(AFTER_ERROR_MS);
      }
    }
    return NOTHING;
  };

  const readPrimary = async (): Promise<Selection> => {
    try {
      // Whole lines are marked with their break, which a shell would take for Enter when it comes back.
      const text = ((await clipboard.primary?.readText()) ?? '').replace(OUTER_BREAKS, '');
      return { ...NOTHING, text };
    } catch (error) {
      log.warn('Error reading selection on Linux', error);
      return NOTHING;
    }
  };

  return async ({ inOwnWindow = false, accelerator = '' } = {}) => {
    // What is marked in a terminal lies in the primary selection: no key needs to be pressed there.
    if (platform === 'linux' && isForegroundTerminal()) return readPrimary();
    const loan = await output.borrow();
    if (wayland.isActive()) wayland.releaseMods();
    // Who types on as soon as they let go would replace the marked text, if it was copied only then.
    else if (platform === 'linux') keys.release(...hotkeyKeys(accelerator, platform));
    const selection = await tryToCopy(loan, inOwnWindow);
    // Everything has been read, so the user's clipboard need not wait.
    loan.returnLater('');
    await output.flushPendingClipboardRestore();
    return selection.text || platform !== 'linux' || inOwnWindow ? selection : readPrimary();
  };
};
