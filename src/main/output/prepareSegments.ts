import type { FillValues } from '#shared/snippet/dateChips.ts';
import {
  appendExpansionPunctuation,
  appendExpansionPunctuationHtml,
  type ExpansionPunctuation,
} from '#shared/snippet/expansionPunctuation.ts';
import { regexHtmlToPlainText } from '#shared/snippet/htmlToPlainText.ts';
import { insertAtEnd } from '#shared/snippet/insertAtEnd.ts';
import { replaceTags } from '#shared/snippet/replaceMarkup.ts';
import { analyzeTrailingSpaces, withTrailingSpaces } from '#shared/snippet/trailingSpaces.ts';
import type { StepKey } from './behindList.ts';
import { htmlToPlainText } from './htmlToText.ts';
import {
  applyTandrivelPlaceholdersToHtml,
  putCopiedText,
  restoreLiteralKeyMarkers,
  withCopiedMarker,
} from './placeholders.ts';

/** A text to paste, with its HTML if it has any. */
export interface TextSegment {
  text: string;
  html: string;
}

/** One step of typing a snippet. */
export type Segment = { key: StepKey } | TextSegment;

/** A character typed after the trigger, to be there after the snippet too. */
export interface TrailingKey {
  kind: string;
  text: string;
}

const trailingTextAfter = (text: string, trailing: TrailingKey | undefined): string => {
  if (trailing?.kind !== 'char') return '';
  const doubled = /^\s$/.test(trailing.text) && /[ \u00a0\t]$/.test(text);
  return doubled ? '' : trailing.text;
};

/** What the user typed after the trigger, behind the snippet's last text. */
export const withTypedAfter = ({ text, html }: TextSegment, typed: TrailingKey | undefined): TextSegment => {
  const trailing = trailingTextAfter(text, typed);
  return { text: text + trailing, html: html && trailing ? insertAtEnd(html, trailing) : html };
};

/** What the user typed on meanwhile is text of its own behind a last key. */
export const withTypedAtEnd = (segments: Segment[], typed: string): Segment[] => {
  const last = segments.at(-1);
  if (!typed || !last) return segments;
  if ('key' in last) return [...segments, { text: typed, html: '' }];
  return [...segments.slice(0, -1), withTypedAfter(last, { kind: 'char', text: typed })];
};

/** The text of a rich snippet as an editor without formatting gets it. */
const plainTextOf = (html: string): string => {
  let text = '';
  try {
    text = htmlToPlainText(html);
  } catch {
    // HTML that the converter can't read goes by the simple rules below.
  }
  return (
    (text || regexHtmlToPlainText(html))
      .replace(/\r\n?/g, '\n')
      .replaceAll('\u00a0', ' ')
      // From the first blank of a run on: a long one would take seconds otherwise.
      .replace(/(?<![ \t])[ \t]+\n/g, '\n')
      .replace(/\n{3,}/g, '\n\n')
      .trimEnd()
  );
};

/**
 * A snippet of nothing but special blanks, such as a no-break space; whoever reads HTML takes it for an empty one. The
 * editor writes most ordinary spaces as no-break ones, too, but never the last of several.
 */
const onlyBlanksOf = (html: string): string | null => {
  if (/<img\b|\sdata-placeholder=/i.test(html)) return null;
  const text = replaceTags(html, /<[^>]*>/g, '')
    .replace(/&nbsp;|&#160;|&#xa0;/gi, '\u00a0')
    .replace(/[\t\r\n]/g, '');
  if (text.trim() || /^ *$/.test(text)) return null;
  return text.endsWith(' ') ? text.replaceAll('\u00a0', ' ') : text;
};

const KEY_MARKERS = /(\[TAB\]|\[ENTER\])/;
const keyOf = (piece: string | undefined) =>
  piece === '[TAB]' ? 'tab' : piece === '[ENTER]' ? 'enter' : undefined;

export interface SegmentOptions {
  /** A plain value is pasted as it is, without placeholders. */
  isHtml: boolean;
  fillValues: FillValues;
  /** What the user has copied, for its placeholder: line for line and tab for tab. */
  copiedText?: string;
  punctuation: ExpansionPunctuation | null;
  trailingKey?: TrailingKey | undefined;
}

/** A snippet's value as the steps that type it; texts without content are left out. */
export const prepareSegments = (
  value: string,
  { isHtml, fillValues, copiedText = '', punctuation, trailingKey }: SegmentOptions,
): Segment[] => {
  const blanks = isHtml ? onlyBlanksOf(value) : null;
  if (blanks) return [withTypedAfter({ text: blanks + (punctuation ?? ''), html: '' }, trailingKey)];

  const filled = isHtml ? applyTandrivelPlaceholdersToHtml(value, fillValues) : value;
  const spaces = isHtml ? analyzeTrailingSpaces(filled) : { count: 0, html: filled };
  const textOfFilled = () => {
    const text = plainTextOf(applyTandrivelPlaceholdersToHtml(value, withCopiedMarker(fillValues)));
    return withTrailingSpaces(putCopiedText(text, copiedText).trimEnd(), spaces.count);
  };
  const plain = isHtml ? textOfFilled() : value;

  const htmls = isHtml
    ? appendExpansionPunctuationHtml(spaces.html, punctuation)
        .split(KEY_MARKERS)
        .map(restoreLiteralKeyMarkers)
    : [];
  const pieces = appendExpansionPunctuation(plain, punctuation).split(KEY_MARKERS);

  const segments = pieces.map((piece, index): Segment => {
    const key = keyOf(piece);
    if (key) return { key };
    // The key takes the place of the line break between two blocks.
    const start = keyOf(pieces[index - 1]) ? piece.replace(/^\n+/, '') : piece;
    const text = keyOf(pieces[index + 1]) ? start.replace(/(?<!\n)\n+$/, '') : start;
    return { text: restoreLiteralKeyMarkers(text), html: htmls[index] ?? '' };
  });

  const hasContent = (segment: Segment) =>
    'key' in segment || segment.text !== '' || /<img/i.test(segment.html);
  const typed = segments.filter(hasContent);
  const last = typed.at(-1);
  if (last && 'text' in last) return [...typed.slice(0, -1), withTypedAfter(last, trailingKey)];
  // The blank that made it fire has done its work; letters have not.
  return trailingKey?.kind === 'char' && trailingKey.text.trim()
    ? withTypedAtEnd(typed, trailingKey.text)
    : typed;
};
