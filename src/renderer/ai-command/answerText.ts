/** What the AI is given to work on, and what its answer becomes in the document. */
import type { AIAnswer } from '#renderer/ai/aiAnswers.ts';
import { reduceToBody, textAsParagraphs } from '#renderer/ai/clipboardHtml.ts';
import { withOuterBlanks } from '#renderer/ai/outerBlanks.ts';
import {
  answerInFormat,
  buildSegmentedPrompt,
  extractSegmentsFromHtml,
  type SegmentedHtml,
} from '#renderer/ai/segments.ts';
import { insertAtEnd } from '#shared/snippet/insertAtEnd.ts';
import type { Answer } from './commandWindowState.ts';
import type { Selection } from './selection.ts';

/** What the AI gets of the marked text: in pieces, where that has a formatting to be kept. */
export const sourceOf = ({ html, text }: Selection): { content: string; segmented: SegmentedHtml | null } => {
  const segmented = extractSegmentsFromHtml(reduceToBody(html));
  return segmented.hasContent
    ? { content: buildSegmentedPrompt(segmented.segments), segmented }
    : { content: text, segmented: null };
};

const readAnswer = ({ content, plain = '' }: AIAnswer, segmented: SegmentedHtml | null): Answer => {
  if (segmented) return answerInFormat(segmented, content, plain);
  return { text: content, html: textAsParagraphs(content.replace(/\n$/, '')) };
};

/** Text made of paragraphs ends with a line break, which the marked text may not have had. */
export const answerOf = (
  answer: AIAnswer,
  segmented: SegmentedHtml | null,
  { text: marked }: Selection,
): Answer => {
  const { html, text } = readAnswer(answer, segmented);
  return withOuterBlanks({ html, text: marked.endsWith('\n') ? text : text.replace(/\n$/, '') }, marked);
};

/** With what the user has typed on in the meantime. */
export const withTypedOn = ({ html, text }: Answer, typed: string): Answer =>
  typed ? { text: text + typed, html: insertAtEnd(html, typed) } : { html, text };
