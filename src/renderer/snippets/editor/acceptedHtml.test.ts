// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { acceptedHtml } from './acceptedHtml.ts';

test.each([
  ['plain\ntext', '<p>plain<br>text</p>'],
  [
    '<p onclick="x()">Dear <b>[#name#]</b></p>\n<script>x()</script><iframe src="x"></iframe>',
    '<p>Dear <strong>[#name#]</strong></p>',
  ],
  ['<p><a href="javascript:x()">a</a></p>', '<p>a</p>'],
  [
    '<p>a<img src="data:image/png;base64,AA==" style="width: 40px" onload="x()"><img src="https://example.com/seen.png"></p>',
    '<p>a<img src="data:image/png;base64,AA==" width="40"></p>',
  ],
  ['<p><span data-placeholder="today">x</span></p>', /data-placeholder="today"/],
])('%s', (value, expected) => {
  if (typeof expected === 'string') expect(acceptedHtml(value)).toBe(expected);
  else expect(acceptedHtml(value)).toMatch(expected);
});
