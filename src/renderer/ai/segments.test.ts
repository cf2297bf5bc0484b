// @vitest-environment happy-dom
import { describe, expect, it } from 'vitest';
import {
  normalizeClipboardHtmlForPreview,
  reduceToBody,
  textAsParagraphs,
  textFromHtml,
} from './clipboardHtml.ts';
import { hasIDESyntaxHighlighting } from './codeHtml.ts';
import {
  answerInFormat,
  buildSegmentedPrompt,
  extractSegmentsFromHtml,
  parseSegmentsFromResponse,
} from './segments.ts';

/** An AI that writes every word in capitals, and drops the blanks around the pieces as real ones do. */
const shout = (prompt: string) =>
  prompt.replace(
    /\[S(\d+)\]([\s\S]*?)\[\/S\1\]/g,
    (_, index, text) => `[S${index}]${text.toUpperCase()}[/S${index}]`,
  );

const runOn = (html: string, answer: (prompt: string) => string = shout, plain = '') => {
  const segmented = extractSegmentsFromHtml(html);
  return answerInFormat(segmented, answer(buildSegmentedPrompt(segmented.segments)), plain);
};

describe('formatted text that an AI has changed', () => {
  it.each([
    ['bold in a sentence', '<p>one <strong>two</strong> three</p>'],
    ['blanks between formats', '<p><em>big</em> <strong>world</strong></p>'],
    ['a link with its address', '<p>see <a href="https://example.org/a?b=1&amp;c=2">here</a>.</p>'],
    ['a nested list', '<ul><li>one<ol><li>two</li></ol></li><li>three</li></ul>'],
    ['a table', '<table><tbody><tr><td>a</td><td colspan="2">b</td></tr></tbody></table>'],
    ['line breaks', '<p>one<br>two<br></p>'],
    ['styles of an office program', '<p class="x" style="margin:0"><span style="color:red">a</span></p>'],
    ['headings', '<h2>one</h2><p>two</p>'],
    ['signs that mean something in HTML', '<p>a &lt; b &amp; c</p>'],
    ['brackets of its own', '<p>one [Sic] <b>two</b></p>'],
    ['half a word in bold', '<p>over<b>ride</b>n</p>'],
  ])('keeps %s', (_, html) => {
    const inCapitals = html.replace(
      /(<[^>]*>|&\w+;)|([a-z]+)/g,
      (_, markup, text) => markup ?? text.toUpperCase(),
    );
    expect(runOn(html).html).toBe(inCapitals);
  });

  it('takes a lost piece from the original, and a whole answer without pieces as paragraphs', () => {
    const html = '<p>one <b>two</b> three</p>';
    expect(runOn(html, () => '[S0]1[/S0][S2]3[/S2]').html).toBe('<p>1 <b>two</b> 3</p>');
    expect(runOn(html, () => 'all\n\nnew <b>')).toEqual({
      html: '<p>all</p><p><br></p><p>new &lt;b&gt;</p>',
      text: 'all\n\nnew <b>',
    });
    expect(runOn(html, () => '[S0]all new[/S0]').text).toBe('all new');
    expect(runOn(html, () => '[S0][/S0]', 'plain')).toMatchObject({ text: 'plain' });
    expect(runOn(html, () => '[S0][/S0]').html).toBe(html);
  });

  it('keeps the indentation of lists and code', () => {
    const list = '- a\n  - b';
    expect(runOn('<p>a <b>b</b></p>', () => list).html).toBe('<p>- a</p><p>&nbsp; - b</p>');
    expect(runOn('<p>a</p>', () => `[S0]${list}[/S0]`).html).toBe('<p>- a<br>&nbsp; - b</p>');
    expect(runOn('<pre>a</pre>', () => `[S0]${list}[/S0]`)).toEqual({
      html: `<pre>${list}</pre>`,
      text: `${list}\n`,
    });
    expect(runOn('<ul><li>a<ul><li><p>b</p></li></ul></li><li>c</li></ul>').text).toBe('A\n    B\nC\n');
  });

  it.each([
    [
      'words that moved to another piece',
      '<p>over<b>ride</b>n</p>',
      ['au\u00dfer Kraft', '', ''],
      'au\u00dfer Kraft',
    ],
    ['words that were to go', '<p>so <b>very</b> good</p>', ['so ', '', ' good'], 'so good'],
    ['the last word', '<p>so <b>good</b> <i>now</i>.</p>', ['so', '', '', '', '.'], 'so.'],
    [
      'paragraphs that a summary needs no more',
      '<h2>a</h2><p>b <i>c</i></p><ul><li>d</li><li>e</li></ul>',
      ['', 'all', '', '', ''],
      'all ',
    ],
  ])('leaves out %s', (_, html, pieces, text) => {
    const answer = pieces.map((piece, index) => `[S${index}]${piece}[/S${index}]`).join('\n');
    const written = runOn(html, () => answer);
    expect(written.text).toBe(`${text}\n`);
    expect(written.html).not.toMatch(/<(?:h2|ul|li)/);
  });

  it('shows the line breaks of an answer', () => {
    expect(runOn('<p>reply</p>', () => '[S0]Dear Ann,\n\nyes.[/S0]')).toEqual({
      html: '<p>Dear Ann,<br><br>yes.</p>',
      text: 'Dear Ann,\n\nyes.\n',
    });
    const code = '<pre>a\nb</pre>';
    expect(runOn(code, (prompt) => prompt.replace('b', 'b\nc')).html).toBe('<pre>a\nb\nc</pre>');
  });

  it('never takes an answer for a placeholder or a pattern', () => {
    expect(runOn('<p>a<b>b</b></p>', () => "[S0]{{SEG_1}} $& $'[/S0][S1]x[/S1]").html).toBe(
      '<p>{{SEG_1}} $&amp; $&#039;<b>x</b></p>',
    );
  });

  it('reads markers by their number', () => {
    expect(parseSegmentsFromResponse('[S0]a[/S0] x [S2]c\nd[/S2]')).toEqual(['a', '', 'c\nd']);
    expect(parseSegmentsFromResponse('[S0]a[/S1]')).toBeNull();
    expect(runOn('<p>\u05d0</p>', () => '[S\u200f0]\u05d1[/S0]').text.trim()).toBe('\u05d1');
  });
});

it('tells code from formatted text', () => {
  const span = (colour: string) => `<span style="color: ${colour};">const</span>`;
  const editor = `<div style="color: #d4d4d4;background-color: #1e1e1e;"><div>${span('#569cd6')}</div></div>`;
  for (const html of [
    '<pre class="x hljs-keyword">a</pre>',
    '<code data-lang="ts">a</code>',
    editor,
    span('#123').repeat(6),
  ]) {
    expect(hasIDESyntaxHighlighting(html)).toBe(true);
    expect(extractSegmentsFromHtml(html).segments).toEqual([]);
  }
  for (const html of [
    '',
    '<p style="color:#333">a</p>',
    span('rgb(1,2,3)').repeat(9),
    span('#123').repeat(3),
  ])
    expect(hasIDESyntaxHighlighting(html)).toBe(false);
});

it('takes no line break of the HTML source for one of the text', () => {
  // As an office program copies it.
  const html = `<html><head>\n<title>x</title>\n</head>
<body lang="en"><p style="margin-bottom: 0cm">
The fox jumps <b>over</b>
<i>the</i> dog and
\tgoes home.</p>
<ul>
\t<li><p>one</p></li>
</ul>
<p>a<br>
b</p><pre>c
 d</pre><p style="white-space: pre-wrap">e
f <span style="white-space: normal">g
h</span></p>
</body>\n</html>\n`;
  const text = 'The fox jumps over the dog and goes home.\none\na\nb\nc\n d\ne\nf g h\n';
  expect(textFromHtml(reduceToBody(html))).toBe(text);
  const { segments } = extractSegmentsFromHtml(reduceToBody(html));
  expect(segments.slice(0, 5).map((segment) => segment.text)).toEqual([
    'The fox jumps ',
    'over',
    ' ',
    'the',
    ' dog and goes home.',
  ]);
  expect(normalizeClipboardHtmlForPreview('<p>\na\nb</p>\n<p>c</p>')).toMatch(
    /^<p[^>]*>a b<\/p><p[^>]*>c<\/p>$/,
  );
});

it('prepares clipboard HTML for preview, AI and plain text', () => {
  expect(normalizeClipboardHtmlForPreview('<!--StartFragment-->hi<script>x</script><!--EndFragment-->')).toBe(
    '<p>hi</p>',
  );
  expect(normalizeClipboardHtmlForPreview('<div><span style="font-weight:700">a</span></div>')).toContain(
    '<strong>a</strong>',
  );
  expect(
    normalizeClipboardHtmlForPreview('<div><span style="font-weight:normal">a</span></div>'),
  ).not.toContain('strong');
  const cells = '<table><tbody><tr><td style="x">a</td><td>b</td></tr></tbody></table>';
  expect(reduceToBody('<html><head><style>p{}</style></head><body><!-- x --><p>a</p></body></html>')).toBe(
    '<style>p{}</style><p>a</p>',
  );
  expect(textFromHtml('<div><p>a</p><p></p><p>b&nbsp;c</p></div>')).toBe('a\n\nb c\n');
  expect(textFromHtml(cells)).toBe('a\tb\n');
  expect(textAsParagraphs('a\n\nb<')).toBe('<p>a</p><p><br></p><p>b&lt;</p>');
});
