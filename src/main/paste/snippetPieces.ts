/** What a chosen snippet puts into the application, step by step. */
import { clipboardHtmlFor } from '#main/output/clipboardHtml.ts';
import { prepareSegments } from '#main/output/prepareSegments.ts';
import type { ExecuteResourcePayload } from '#shared/records.ts';
import type { FillValues } from '#shared/snippet/dateChips.ts';
import {
  appendExpansionPunctuation,
  normalizeExpansionPunctuation,
} from '#shared/snippet/expansionPunctuation.ts';
import type { PastePiece } from './pasteDoor.ts';

const isFormatted = ({ type, value }: ExecuteResourcePayload['resource']) =>
  type === 'text' && value.trimStart().startsWith('<');

const ENDS_IN_LINE_BREAK = /(?:<p\b[^>]*>\s*(?:<br[^>]*>)?\s*<\/p>|<br\s*\/?>)\s*$/i;

interface Filling {
  /** What the user had copied. */
  copiedText: string;
  /** Asked only where there is something to fill in. */
  fillValues(): FillValues;
}

export const snippetPieces = (
  payload: ExecuteResourcePayload,
  { copiedText, fillValues }: Filling,
): PastePiece[] => {
  const { resource, expansionPunctuation, originalRtfContent } = payload;
  const { value } = resource;
  const punctuation = normalizeExpansionPunctuation(expansionPunctuation);
  if (!isFormatted(resource)) {
    const text = appendExpansionPunctuation(value, punctuation);
    return [{ text, html: resource.type === 'text' ? clipboardHtmlFor(text, '') : '' }];
  }

  const segments = prepareSegments(value, {
    isHtml: true,
    copiedText,
    fillValues: value.includes('data-placeholder') ? fillValues() : {},
    punctuation,
  });
  const isWhole = segments.length === 1;
  return segments.map((segment) => {
    if ('key' in segment) return segment;
    const lineBreak = isWhole && !punctuation && ENDS_IN_LINE_BREAK.test(value) ? '\n' : '';
    return {
      text: segment.text + lineBreak,
      html: clipboardHtmlFor(segment.text, segment.html),
      ...(isWhole && originalRtfContent?.trim() && { rtf: originalRtfContent }),
    };
  });
};
