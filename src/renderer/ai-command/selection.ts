import { normalizeClipboardHtmlForPreview, textFromHtml } from '#renderer/ai/clipboardHtml.ts';
import { hasIDESyntaxHighlighting } from '#renderer/ai/codeHtml.ts';
import { isRichTextEditor } from '#renderer/ai/richTextHtml.ts';
import type { AICommandWindowData } from '#shared/records.ts';
import { escapeMarkup } from '#shared/snippet/escapeMarkup.ts';

export const MAX_TEXT_LENGTH = 60_000;

/** What the user has marked in another application. */
export interface Selection {
  text: string;
  html: string;
  /** The user had marked more than can be sent. */
  isCut: boolean;
  isFromGoogleDocs: boolean;
  /** What the window shows of it. */
  preview: string;
  /** In which the application shows it, as far as that means something. */
  font: { fontFamily?: string; fontSize?: string };
}

const firstValue = (html: string, property: string): string | undefined =>
  new RegExp(`${property}:([^;"']+)`, 'i').exec(html)?.[1]?.trim();

const fontOf = (html: string): Selection['font'] => {
  if (!isRichTextEditor(html)) return {};
  const fontFamily = firstValue(html, 'font-family');
  const fontSize = firstValue(html, 'font-size');
  return { ...(fontFamily && { fontFamily }), ...(fontSize && { fontSize }) };
};

const previewOf = (text: string, html: string): string =>
  html.trim() && !hasIDESyntaxHighlighting(html)
    ? normalizeClipboardHtmlForPreview(html)
    : `<p>${escapeMarkup(text).replaceAll('\n', '<br>')}</p>`;

/** Null when nothing was marked. */
export const selectionOf = ({ selectedText, selectedHtml }: AICommandWindowData): Selection | null => {
  const whole = selectedText || textFromHtml(selectedHtml);
  const text = whole.slice(0, MAX_TEXT_LENGTH);
  if (!text.trim()) return null;
  // The main process has cut the text to the same length.
  const isCut = whole.length >= MAX_TEXT_LENGTH;
  const html = isCut ? '' : selectedHtml;
  return {
    text,
    html,
    isCut,
    isFromGoogleDocs: /<meta charset/i.test(html) && html.includes('docs-internal-guid'),
    preview: previewOf(text, html),
    font: fontOf(html),
  };
};
