/**
 * Lets an AI change the words of a formatted text without touching its formatting: only the pieces of text
 * travel, numbered, and the answer's pieces go back to where they came from.
 */

import { keepsLines } from '#renderer/snippets/editor/sourceLines.ts';
import { withWrittenBlanks } from '#shared/snippet/writtenBlanks.ts';
import { textAsParagraphs, textFromHtml } from './clipboardHtml.ts';
import { hasIDESyntaxHighlighting } from './codeHtml.ts';

export interface Segment {
  index: number;
  /** The text with its blanks; empty for a line break. */
  text: string;
  isEmpty: boolean;
  /** As in code: every blank and line break shows. */
  asWritten: boolean;
}

export interface SegmentedHtml {
  segments: Segment[];
  /** The HTML with a placeholder in place of each text. */
  template: string;
  originalHtml: string;
  hasContent: boolean;
}

const placeholder = (index: number) => `{{SEG_${index}}}`;

const MARKER = /\[\/?S\d+\]/g;

/** Nobody could tell the user's own "[S1]" from a marker that came back: such a text travels as plain text. */
const holdsMarkers = (html: string) => html.search(MARKER) >= 0;

export const extractSegmentsFromHtml = (html: string): SegmentedHtml => {
  const isBlank = !html?.trim();
  if (isBlank || hasIDESyntaxHighlighting(html) || holdsMarkers(html))
    return { segments: [], template: '', originalHtml: isBlank ? '' : html, hasContent: false };
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const segments: Segment[] = [];
  const add = (text: string, asWritten: boolean): string => {
    const index = segments.length;
    segments.push({ index, text, isEmpty: !text.trim(), asWritten });
    return placeholder(index);
  };
  const walk = (parent: Element, asWritten: boolean) => {
    for (const node of Array.from(parent.childNodes)) {
      if (node.nodeType === Node.TEXT_NODE) {
        if (node.nodeValue) node.nodeValue = add(node.nodeValue, asWritten);
      } else if (node.nodeType === Node.ELEMENT_NODE) {
        const element = node as Element;
        if (element.localName === 'br') element.after(add('', asWritten));
        walk(element, keepsLines(element, asWritten));
      }
    }
  };
  walk(body, false);
  return {
    segments,
    template: body.innerHTML,
    originalHtml: html,
    hasContent: segments.some(({ isEmpty }) => !isEmpty),
  };
};

export const buildSegmentedPrompt = (segments: readonly Segment[]): string =>
  segments.map(({ index, text }) => `[S${index}]${text}[/S${index}]`).join('\n');

const piecesOf = (answer: string): Map<number, string> =>
  new Map(
    Array.from(
      (answer ?? '').matchAll(/\[S(\d{1,6})\]([\s\S]*?)\[\/S\1\]/g),
      ([, index, text]) => [Number(index), text ?? ''] as const,
    ),
  );

/** The texts by their number; null when there is no single pair of markers. */
export const parseSegmentsFromResponse = (answer: string): string[] | null => {
  const pieces = piecesOf(answer);
  if (!pieces.size) return null;
  return Array.from({ length: Math.max(...pieces.keys()) + 1 }, (_, index) => pieces.get(index) ?? '');
};

const withoutSegmentMarkers = (text: string): string => text.replace(MARKER, '');

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#039;',
};
const escapeText = (text: string) => text.replace(/[&<>"']/g, (sign) => ESCAPES[sign]!);

/** The blanks at its ends stay as they were, since models drop and invent them: words would grow together. */
const replacementFor = ({ text: source, isEmpty, asWritten }: Segment, answer: string): string => {
  const inner = escapeText(answer.trim());
  if (isEmpty || !inner) return escapeText(source);
  const shown = asWritten ? inner : withWrittenBlanks(inner).replaceAll('\n', '<br>');
  return /^\s*/.exec(source)![0] + shown + source.slice(source.trimEnd().length);
};

const PLACEHOLDER = /\{\{SEG_(\d+)\}\}/g;

const rebuildHtmlFromTemplate = (
  template: string,
  answers: readonly string[],
  segments: readonly Segment[],
): string => {
  if (!template || !answers.length) return template ?? '';
  // In one pass: an answer may itself hold something that looks like a placeholder.
  return template.replace(PLACEHOLDER, (_, digits) => {
    const index = Number(digits);
    const segment = segments[index];
    return segment && index < answers.length ? replacementFor(segment, answers[index] ?? '') : '';
  });
};

type IsEmptied = (segment: Segment) => boolean;

/** A word that is gone takes the blank before it along, where a blank or the end of the sentence follows. */
const withClosedGaps = (segments: readonly Segment[], answers: readonly string[], isEmptied: IsEmptied) =>
  segments.map((segment, index) => {
    const isBeforeGap = index + 1 < segments.length && isEmptied(segments[index + 1]!);
    const next = isBeforeGap && segments.find((other, at) => at > index && !isEmptied(other));
    const isDoubled = next && (/^\s/.test(next.text) || /^[.,;:!?)]/.test(answers[next.index]!.trim()));
    return isDoubled ? { ...segment, text: segment.text.trimEnd() } : segment;
  });

const BLOCKS = 'p, li, ul, ol, h1, h2, h3, h4, h5, h6, blockquote, pre, div, tr';

/**
 * The template without the pieces that the AI has emptied, since their words stand elsewhere now or were to go.
 * A paragraph goes with its words: else a summary would end in empty lines.
 */
const withoutEmptied = ({ template, segments }: SegmentedHtml, isEmptied: IsEmptied): string => {
  if (!segments.some(isEmptied)) return template;
  const box = document.createElement('template');
  box.innerHTML = template;
  for (const block of box.content.querySelectorAll(BLOCKS)) {
    const own = Array.from(block.textContent.matchAll(PLACEHOLDER), ([, index]) => segments[Number(index)]!);
    const hasNothingLeft = own.some(isEmptied) && own.every((one) => one.isEmpty || isEmptied(one));
    if (hasNothingLeft && !block.querySelector('img')) block.remove();
  }
  return box.innerHTML.replace(PLACEHOLDER, (placeholder, index) => {
    const segment = segments[Number(index)];
    return segment && isEmptied(segment) ? '' : placeholder;
  });
};

export interface AnswerText {
  html: string;
  text: string;
}

const plainAnswer = (text: string): AnswerText | null =>
  text.trim() ? { html: textAsParagraphs(text.trim()), text: text.trim() } : null;

/** The answer in the formatting of the selection; as plain paragraphs when its pieces don't fit together. */
export const answerInFormat = (segmented: SegmentedHtml, content: string, plain: string): AnswerText => {
  const { segments, originalHtml } = segmented;
  // Some models weave direction marks into the markers of right-to-left texts.
  const marked = piecesOf(content).size ? content : content.replace(/\p{Bidi_Control}/gu, '');
  const parsed = parseSegmentsFromResponse(marked);
  if (parsed && parsed.length >= segments.length) {
    const answers = parsed.slice(0, segments.length);
    const pieces = piecesOf(marked);
    const isEmptied: IsEmptied = ({ index, isEmpty }) => !isEmpty && pieces.get(index)?.trim() === '';
    const kept = withClosedGaps(segments, answers, isEmptied);
    const html = rebuildHtmlFromTemplate(withoutEmptied(segmented, isEmptied), answers, kept);
    const hasText = segments.some(({ index, isEmpty }) => !isEmpty && answers[index]!.trim());
    // A marker that was left over or torn; "[See above]" is the user's own.
    if (hasText && !/\[\/S|\[S\s*\d/.test(html)) return { html, text: textFromHtml(html) };
  }
  return (
    plainAnswer(withoutSegmentMarkers(content)) ??
    plainAnswer(withoutSegmentMarkers(plain)) ?? { html: originalHtml, text: textFromHtml(originalHtml) }
  );
};
