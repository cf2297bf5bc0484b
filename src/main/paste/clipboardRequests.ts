import type { RequestHandlers } from '#main/handlers.ts';
import { PASTE_MARKER } from '#main/output/clipboardSnapshot.ts';
import type { ClipboardPort } from '#main/ports/clipboard.ts';
import { errorMessage } from '#shared/plainError.ts';
import { readCopiedPicture } from './copiedPictures.ts';

const PAGE_LIMIT = 60_000;

/** A probe that the program itself left on the clipboard is never the user's text. */
const userText = (text: unknown): string => {
  const given = String(text ?? '');
  return given.includes(PASTE_MARKER) ? '' : given;
};

const kept = (text: string, part: unknown): string => (text && typeof part === 'string' ? part : '');

export const clipboardRequests = (clipboard: ClipboardPort) => {
  const write = async (content: Parameters<ClipboardPort['write']>[0], fallback: string) => {
    try {
      await clipboard.write(content);
      return { ok: true } as const;
    } catch (error) {
      return { ok: false, error: errorMessage(error) || fallback } as const;
    }
  };

  return {
    async readClipboardForPage() {
      try {
        const [text, { html }] = await Promise.all([clipboard.readText(), clipboard.readRich()]);
        return { text: text.slice(0, PAGE_LIMIT), html: html.slice(0, PAGE_LIMIT) };
      } catch {
        return { text: '', html: '' };
      }
    },
    readCopiedPictures: (addresses) => Promise.all(addresses.map(readCopiedPicture)),
    restoreRichClipboard({ text: given, html, rtf }) {
      const text = userText(given);
      return write({ text, html: kept(text, html), rtf: kept(text, rtf) }, 'clipboard restore failed');
    },
    writeClipboardText: (text) => write({ text: userText(text) }, 'clipboard write failed'),
  } satisfies Partial<RequestHandlers>;
};
