/**
 * Lets an AI change the words of a formatted text without touching its formatting: only the pieces of text
 * travel, numbered, and the answer's pieces go back to where they came from.
 */
import { textAsParagraphs, textFromHtml } from './clipboardHtml.ts';
import { hasIDESyntaxHighlighting } from './codeHtml.ts';

export interface Segment {
  index: number;
  /** With its blanks; empty for a line break. */
  text: string;
  isEmpty: boolean;
}

export interface SegmentedHtml {
  segments: Segment[];
  /** The HTML with a placeholder in place of each text. */
  template: string;
  originalHtml: string;
  hasContent: boolean;
}

const placeholder = (index: number) => `{{SEG_${index}}}`;

export const extractSegmentsFromHtml = (html: string): SegmentedHtml => {
  const isBlank = !html?.trim();
  if (isBlank || hasIDESyntaxHighlighting(html))
    return { segments: [], template: '', originalHtml: isBlank ? '' : html, hasContent: false };
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const segments: Segment[] = [];
  const add = (text: string): string => {
    const index = segments.length;
    segments.push({ index, text, isEmpty: !text.trim() });
    return placeholder(index);
  };
  const walk = (parent: Node) => {
    for (const node of Array.from(parent.childNodes)) {
      if (node.nodeType === Node.TEXT_NODE) {
        if (node.nodeValue) node.nodeValue = add(node.nodeValue);
      } else if (node.nodeType === Node.ELEMENT_NODE) {
        if ((node as Element).localName === 'br') (node as Element).after(add(''));
        walk(node);
      }
    }
  };
  walk(body);
  return {
    segments,
    template: body.innerHTML,
    originalHtml: html,
    hasContent: segments.some(({ isEmpty }) => !isEmpty),
  };
};

export const buildSegmentedPrompt = (segments: readonly Segment[]): string =>
  segments.map(({ index, text }) => `[S${index}]${text}[/S${index}]`).join('\n');

/** The texts by their number; null when there is no single pair of markers. */
export const parseSegmentsFromResponse = (answer: string): string[] | null => {
  const pairs = Array.from(
    (answer ?? '').matchAll(/\[S(\d{1,6})\]([\s\S]*?)\[\/S\1\]/g),
    ([, index, text]) => [Number(index), text ?? ''] as const,
  );
  if (!pairs.length) return null;
  const byIndex = new Map(pairs);
  return Array.from({ length: Math.max(...byIndex.keys()) + 1 }, (_, index) => byIndex.get(index) ?? '');
};

export const withoutSegmentMarkers = (text: string): string => text.replace(/\[\/?S\d+\]/g, '');

const ESCAPES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#039;',
};
const escapeText = (text: string) => text.replace(/[&<>"']/g, (sign) => ESCAPES[sign]!);

/** The blanks at its ends stay as they were, since models drop and invent them: words would grow together. */
const replacementFor = ({ text: source, isEmpty }: Segment, answer: string): string => {
  const inner = answer.trim();
  if (isEmpty || !inner) return source;
  return /^\s*/.exec(source)![0] + inner + /\s*$/.exec(source)![0];
};

export const rebuildHtmlFromTemplate = (
  template: string,
  answers: readonly string[],
  segments: readonly Segment[],
): string => {
  if (!template || !answers.length) return template ?? '';
  // In one pass: an answer may itself hold something that looks like a placeholder.
  return template.replace(/\{\{SEG_(\d+)\}\}/g, (_, digits) => {
    const index = Number(digits);
    const segment = segments[index];
    return segment && index < answers.length ? escapeText(replacementFor(segment, answers[index] ?? '')) : '';
  });
};

export interface AnswerText {
  html: string;
  text: string;
}

const plainAnswer = (text: string): AnswerText | null =>
  text.trim() ? { html: textAsParagraphs(text.trim()), text: text.trim() } : null;

/** The answer in the formatting of the selection; as plain paragraphs when its pieces don't fit together. */
export const answerInFormat = (
  { segments, template, originalHtml }: SegmentedHtml,
  content: string,
  plain: string,
): AnswerText => {
  const parsed =
    parseSegmentsFromResponse(content) ??
    // Some models weave direction marks into the markers of right-to-left texts.
    parseSegmentsFromResponse(content.replace(/\p{Bidi_Control}/gu, ''));
  if (parsed && parsed.length >= segments.length) {
    const answers = parsed.slice(0, segments.length);
    const html = rebuildHtmlFromTemplate(template, answers, segments);
    const hasText = segments.some(({ index, isEmpty }) => !isEmpty && answers[index]!.trim());
    // A marker that was left over or torn; "[See above]" is the user's own.
    if (hasText && !/\[\/S|\[S\s*\d/.test(html)) return { html, text: textFromHtml(html) };
  }
  return (
    plainAnswer(withoutSegmentMarkers(content)) ??
    plainAnswer(withoutSegmentMarkers(plain)) ?? { html: originalHtml, text: textFromHtml(originalHtml) }
  );
};
