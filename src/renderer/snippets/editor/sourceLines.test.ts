// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { joinSourceLines } from './sourceLines.ts';

const joined = (html: string) => {
  const box = document.createElement('div');
  box.innerHTML = html;
  joinSourceLines(box);
  return box.innerHTML;
};

test('a line break of the source is a blank between words and pictures, and nothing at the edge of a line', () => {
  expect(joined('<p>\n a\n <b>\nb</b> <img>\n c<br>\nd\n</p>\n<pre>e\n f</pre>')).toBe(
    '<p>a <b>b</b> <img> c<br>d</p><pre>e\n f</pre>',
  );
});

test('a long row of blanks, which somebody else may have written, holds nobody up', () => {
  const before = process.threadCpuUsage();
  joined(`<p>a${' '.repeat(200_000)}b</p>`);
  const { user, system } = process.threadCpuUsage(before);
  expect((user + system) / 1000).toBeLessThan(2000);
});
