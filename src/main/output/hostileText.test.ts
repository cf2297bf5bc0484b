import { expect, test } from 'vitest';
import { regexHtmlToPlainText } from '#shared/snippet/htmlToPlainText.ts';
import { writtenText } from '#shared/snippet/writtenBlanks.ts';
import { clipboardHtmlFor } from './clipboardHtml.ts';
import { prepareSegments } from './prepareSegments.ts';

const LENGTH = 100_000;
/** Patterns that look to the end from every start take minutes for some of them. */
const LIMIT_MS = 2000;

const PIECES = [
  '<span data-placeholder="today">',
  '<span data-placeholder="today" ',
  '<span data-placeholder="',
  '<div data-placeholder="tab-key-block">\n',
  '<span ',
  '<p ',
  '<p>&nbsp;',
  '<',
  '</p>',
  '<style>',
  '<br ',
  ' ',
  '\t',
  '\n',
  '&nbsp;',
  '[#a',
];

test.each(PIECES)('a long text of %j, which somebody else may have written, holds nobody up', (piece) => {
  const text = `<p>a</p>${piece.repeat(LENGTH / piece.length)}x`;
  const fillValues = { today: 'now' };
  const before = process.threadCpuUsage();
  prepareSegments(text, {
    isHtml: true,
    fillValues,
    punctuation: '.',
    trailingKey: { kind: 'char', text: 'a' },
  });
  prepareSegments(text, { isHtml: false, fillValues, punctuation: null });
  regexHtmlToPlainText(text);
  clipboardHtmlFor('שלום', text);
  writtenText(text);
  // Not by the clock, which goes on while other programs work.
  const { user, system } = process.threadCpuUsage(before);
  expect((user + system) / 1000).toBeLessThan(LIMIT_MS);
});
