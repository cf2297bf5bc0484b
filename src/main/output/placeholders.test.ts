import { beforeEach, expect, test } from 'vitest';
import { setTandrivelDateLocale, tandrivelDateExamplesNow } from './dateLocale.ts';
import {
  applyTandrivelPlaceholdersToHtml,
  buildTandrivelPlaceholderFillValues,
  getSnippetTandrivelProfileCache,
  restoreLiteralKeyMarkers,
  setSnippetTandrivelProfileCache,
} from './placeholders.ts';

beforeEach(() => setTandrivelDateLocale('en_US.UTF-8'));

const afternoon = new Date(2025, 0, 31, 14, 5, 9);
const chip = (slug: string, attributes = '') =>
  `<span class="chip" data-placeholder="${slug}"${attributes}>label</span>`;
const fill = (html: string, clipboardText = '') =>
  applyTandrivelPlaceholdersToHtml(
    html,
    buildTandrivelPlaceholderFillValues({ fullName: 'Ada <Ops> L.', email: 'a@b.c' }, afternoon, {
      clipboardText,
    }),
  );

test('placeholders become their texts, and unknown ones nothing', () => {
  expect(
    fill(
      `<p>${chip('full-name')}, ${chip('today', ' data-format="full"')} ${chip('am-pm')}${chip('first-name')}</p>`,
    ),
  ).toBe('<p>Ada &lt;Ops&gt; L., Friday, January 31, 2025 PM</p>');
  expect(fill(chip('time-date-24h'))).toBe('31/01/2025, 14:05:09');
  expect(fill(`${chip('email')} <span>${'$&'}</span>`)).toBe('a@b.c <span>$&</span>');
});

test('the clipboard goes in as text, whatever it holds', () => {
  expect(fill(chip('clipboard-contents'), 'a<b & c\r\n$& "d"')).toBe(
    'a&lt;b &amp; c<br>$&amp; &quot;d&quot;',
  );
  expect(fill(chip('clipboard-contents'), 'if x:\n  a = 1\n b')).toBe('if x:<br>&nbsp; a = 1<br>&nbsp;b');
});

test('only key blocks press keys; the same words typed or copied stay text', () => {
  const filled = fill(
    `[TAB] [tab]${chip('clipboard-contents')}<div data-placeholder="tab-key-block">Tab</div>x` +
      `<div class="k" data-placeholder="enter-key-block">Enter</div>`,
    'copied [ENTER]',
  );
  const pieces = filled.split(/(\[TAB\]|\[ENTER\])/);
  expect(pieces.map(restoreLiteralKeyMarkers)).toEqual([
    '[TAB] [tab]copied [ENTER]',
    '[TAB]',
    'x',
    '[ENTER]',
    '',
  ]);
});

test('an empty paragraph keeps its line', () => {
  expect(fill('<p>a</p><p class="x">&nbsp; </p><pre></pre>')).toBe('<p>a</p><p><br></p><pre></pre>');
});

test('the profile stays until another one arrives', () => {
  setSnippetTandrivelProfileCache({ fullName: 'Ada', email: 'ada@b.c' });
  setSnippetTandrivelProfileCache({ fullName: '', email: '' });
  expect(getSnippetTandrivelProfileCache()).toEqual({ fullName: 'Ada', email: 'ada@b.c' });
  setSnippetTandrivelProfileCache({ email: 'bob@b.c' });
  expect(getSnippetTandrivelProfileCache()).toEqual({ fullName: '', email: 'bob@b.c' });
});

test('pages get the main process’s dates and their locale', () => {
  setTandrivelDateLocale('de_DE.UTF-8');
  const { locale, examples } = tandrivelDateExamplesNow(afternoon);
  expect([locale, examples.today?.long]).toEqual(['de-DE', '31. Januar 2025']);
  setTandrivelDateLocale('C');
  expect(tandrivelDateExamplesNow(afternoon).locale).toBeNull();
});
