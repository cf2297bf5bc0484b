/** What only a browser shows of the snippet editor: nothing in a text can act, and pasted texts come out clean. */
import { readFileSync } from 'node:fs';
import { stripTypeScriptTypes } from 'node:module';
import { join } from 'node:path';
import type { Editor } from '@tiptap/core';
import type { Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { Client } from '#service/testing/client.ts';
import { withWrittenTabs } from '#shared/snippet/writtenBlanks.ts';
import { answerPage, type Dashboard, startDashboard } from './harness/dashboard.ts';

const EDITOR = join(import.meta.dirname, '..', 'src', 'renderer', 'snippets', 'editor');

let dashboard: Dashboard;
let ada: Client;
let page: Page;
/** Addresses outside the program that the page has asked for. */
const called: string[] = [];

beforeAll(async () => {
  dashboard = await startDashboard();
  ada = await dashboard.service.signUp('ada');
  // Without the page's own policy against foreign scripts: the editor must hold by itself.
  page = await dashboard.open(ada, '/manage-resources', { bypassCSP: true });
  page.on('request', (request) => {
    if (request.url().includes('evil')) called.push(request.url());
  });
});
afterAll(() => dashboard?.stop());

const form = () => page.getByRole('dialog');
const text = () => form().locator('.ProseMirror');
const html = () =>
  text().evaluate((element) => (element as HTMLElement & { editor: { getHTML(): string } }).editor.getHTML());

const openNew = async () => {
  await page.getByRole('button', { name: 'Create Snippet' }).click();
  await text().waitFor();
};
const leave = async () => {
  await page.keyboard.press('Escape');
  const discard = page.getByRole('button', { name: 'Discard' });
  await discard.or(page.getByRole('grid')).first().waitFor();
  if (await discard.isVisible()) await discard.click();
  await form().waitFor({ state: 'hidden' });
};

/** One fault must not look like many. */
afterEach(async () => {
  if (await form().isVisible()) await leave();
});

const paste = async (flavours: Record<string, string>) => {
  await text().focus();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await text().evaluate((element, data) => {
    const clipboardData = new DataTransfer();
    for (const [type, value] of Object.entries(data)) clipboardData.setData(type, value);
    element.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, flavours);
  return html();
};

const ACT = 'window.pwned=1';
const ATTACKS = [
  `<script>${ACT}</script>`,
  `<img src="x" onerror="${ACT}">`,
  `<img src="https://evil.example/seen.png">`,
  `<svg onload="${ACT}"><script>${ACT}</script></svg>`,
  `<svg><a xlink:href="javascript:${ACT}"><text y="20">link</text></a></svg>`,
  `<a href="javascript:${ACT}">link</a>`,
  `<a href="java&#10;script:${ACT}">link</a>`,
  `<a href="&#1;javascript:${ACT}">link</a>`,
  `<a href="data:text/html,<script>opener.pwned=1</script>" target="_blank">link</a>`,
  `<iframe srcdoc="<script>parent.pwned=1</script>"></iframe>`,
  `<iframe src="javascript:parent.pwned=1"></iframe>`,
  `<object data="https://evil.example/a"></object><embed src="https://evil.example/b">`,
  `<p onclick="${ACT}" onmouseover="${ACT}">text</p>`,
  `<details open ontoggle="${ACT}">text</details>`,
  `<input autofocus onfocus="${ACT}">`,
  `<form action="javascript:${ACT}"><button>send</button></form>`,
  `<video autoplay src="https://evil.example/v" onerror="${ACT}"></video>`,
  `<p style="background:url(https://evil.example/p)">text</p>`,
  `<span style="color:red;background-image:url(https://evil.example/s)">text</span>`,
  `<span style="font-family:'a\\27;background:url(https://evil.example/f)'">text</span>`,
  `<style>@import "https://evil.example/i.css"; * { background: url(https://evil.example/c) }</style>`,
  `<link rel="stylesheet" href="https://evil.example/l.css"><meta http-equiv="refresh" content="0;url=https://evil.example/">`,
  `<span data-placeholder="email" label='"><img src=x onerror=${ACT}>' onclick="${ACT}">Your email</span>`,
  `<div data-placeholder="tab-key-block" label="<img src=x onerror=${ACT}>">Tab</div>`,
  `<span data-placeholder="today" data-format="<img src=x onerror=${ACT}>" label="<b onclick=${ACT}>x</b>">x</span>`,
  `<math><mtext><table><mglyph><style><!--</style><img title="--&gt;&lt;img src=1 onerror=${ACT}&gt;">`,
  `<noscript><p title="</noscript><img src=x onerror=${ACT}>">`,
  `<table background="https://evil.example/t"><tr><td style="background:url(https://evil.example/d)" onclick="${ACT}">cell</td></tr></table>`,
];

/** What could act wherever the text is shown or pasted next. */
const dangersIn = (value: string) =>
  page.evaluate((value) => {
    const { body } = new DOMParser().parseFromString(value, 'text/html');
    const active = 'script, img, svg, math, iframe, object, embed, style, link, meta, form, video, input';
    const attributes = [...body.querySelectorAll('*')].flatMap((element) => [...element.attributes]);
    return [
      ...[...body.querySelectorAll(active)].map((element) => element.outerHTML),
      ...attributes
        .filter(({ name, value }) => /^on/i.test(name) || /^\W*(?:java|data:)|url\(/i.test(value))
        .map(({ name, value }) => `${name}=${value}`),
    ];
  }, value);

const actEverywhere = async () => {
  const parts = text().locator('a, p, span, td, div');
  for (const part of await parts.all()) {
    await part.hover({ force: true, timeout: 500 }).catch(() => {});
    await part.click({ force: true, timeout: 500 }).catch(() => {});
    if (await page.getByRole('menu').isVisible()) await page.keyboard.press('Escape');
  }
};
const expectNothingHappened = async (attack: string) => {
  const acted = await page.evaluate(() => 'pwned' in window);
  expect({ attack, acted, called, pages: page.context().pages().length }).toEqual({
    attack,
    acted: false,
    called: [],
    pages: 1,
  });
};

test('an attack that succeeds is noticed', async () => {
  await page.evaluate((attack) => {
    document.createElement('div').innerHTML = attack;
  }, ATTACKS[1]!);
  await expect.poll(() => page.evaluate(() => 'pwned' in window)).toBe(true);
  await page.evaluate(() => delete (window as { pwned?: number }).pwned);
});

test('nothing in a stored snippet can act or call out, in the list or in the editor', async () => {
  // Those that rearrange what follows them each have a snippet of their own.
  const isAlone = (attack: string) => /^<(?:math|noscript|style|svg|form)/.test(attack);
  const values = [ATTACKS.filter((attack) => !isAlone(attack)).join('\n'), ...ATTACKS.filter(isAlone)];
  for (const [index, value] of values.entries()) {
    await ada.post('/secured/resources', { name: `Attack ${index}`, key: `at${index}`, type: 'text', value });
  }
  await page.getByRole('button', { name: 'Refresh the list' }).click();
  for (const [index, attack] of values.entries()) {
    await page.getByRole('searchbox').fill(`at${index}`);
    await page.getByText(`Attack ${index}`, { exact: true }).click();
    await text().waitFor();
    expect({ attack, left: await dangersIn(await html()) }).toEqual({ attack, left: [] });
    await expectNothingHappened(attack);
    await leave();
  }
});

test('nothing that is pasted can act or call out', async () => {
  await openNew();
  for (const attack of ATTACKS) {
    await paste({ 'text/html': attack });
    await actEverywhere();
    await expectNothingHappened(attack);
  }
});

const WORD = `<html xmlns:o="urn:schemas-microsoft-com:office:office" xmlns:w="urn:schemas-microsoft-com:office:word">
<head><meta name=Generator content="Microsoft Word 15"><style><!-- p.MsoNormal {margin:0cm; font-family:"Calibri",sans-serif;} --></style></head>
<body lang=EN-GB style='tab-interval:36.0pt'><!--StartFragment-->

<p class=MsoNormal><b style='mso-bidi-font-weight:normal'>Quarterly
report</b><span style='mso-spacerun:yes'> </span>for <i>all</i> <span style='color:red'>teams</span>,
as agreed.<o:p></o:p></p>

<p class=MsoNormal><o:p>&nbsp;</o:p></p>

<p class=MsoListParagraphCxSpFirst style='text-indent:-18.0pt;mso-list:l0 level1 lfo1'><![if !supportLists]><span
style='font-family:Symbol;mso-list:Ignore'>·<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span><![endif]>Income<o:p></o:p></p>

<p class=MsoListParagraphCxSpLast style='text-indent:-18.0pt;mso-list:l0 level2 lfo1'><![if !supportLists]><span
style='mso-list:Ignore'>1.<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span><![endif]>Licences<o:p></o:p></p>

<!--EndFragment--></body></html>`;

const ONLINE_WORD_PROCESSOR = `<meta charset='utf-8'><b style="font-weight:normal;" id="docs-internal-guid-1a2b"><p dir="ltr" style="line-height:1.38;margin-top:0pt;margin-bottom:0pt;"><span style="font-size:11pt;font-family:Arial,sans-serif;color:#000000;background-color:transparent;font-weight:400;white-space:pre-wrap;">Dear </span><span style="font-size:11pt;font-family:Arial,sans-serif;color:#000000;background-color:transparent;font-weight:700;white-space:pre-wrap;">customer</span></p></b><br class="Apple-interchange-newline">`;

const FREE_OFFICE = `<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.0 Transitional//EN"><html><head><meta http-equiv="content-type" content="text/html; charset=utf-8"/><title></title><style type="text/css">p { line-height: 115% }</style></head>
<body lang="en-GB" dir="ltr"><p style="line-height: 100%">
<font color="#c9211e"><font face="Liberation Serif, serif"><font size="4">Red
text</font></font></font> and <u>more</u></p>
</body></html>`;

/** With an empty line, one that ends with a line break, and a picture. */
const WRITER = `<html><head><meta name="generator" content="LibreOffice 7.4.7.2 (Linux)"/></head><body dir="ltr"><p>
<font face="Serif, serif"><span lang="fr-FR">One</span></font> <font size="2" style="font-size: 9pt">two</font></p>
<p><br/>
<br/>

</p>
<p><strong>three<br/>
</strong><br/>
<br/>

</p>
<p dir="rtl" align="right"><font face="Lohit Devanagari"><span lang="hi-IN">أحمد</span></font></p>
<p><font face="Noto Serif CJK SC"><font size="2" style="font-size: 10.5pt"><span lang="zh-CN">你好，世界</span></font></font> <font face="SimHei"><span lang="zh-CN">你好</span></font></p>
<table width="332"><col width="130"/><tr><td width="130"><p align="right">
	4</p></td></tr></table>
<p>See <img src="file:///tmp/lu1.tmp/lu2.png" width="9" height="5"/> it</p></body></html>`;

const SPREADSHEET = `<table cellspacing="0" border="0">
	<colgroup width="85"></colgroup>
	<colgroup span="2" width="64"></colgroup>
	<tr>
		<td height="17" align="left">Tea</td>
		<td align="right" sdval="12">12</td>
	</tr>
</table>`;

const ALIGNED = `<p align="center" style="margin-bottom: 0cm">Title</p>
<div align="right"><p>Paris</p><p align="left">Dear all</p></div>`;

const WEB_PAGE = `<meta charset='utf-8'><h2 style="color: rgb(0, 0, 0); font-style: normal; margin: 0px;">News</h2>
<div class="card" data-id="7"><p style="color: rgb(0, 0, 0);">Read <a href="https://example.com/a?b=1&amp;c=2" onclick="track()">all of it</a></p>
  <table><tbody><tr><td>1</td><td>2</td></tr></tbody></table>
</div>`;

const MAIL = `<meta charset='utf-8'><div dir="ltr"><span style="color: rgb(0, 0, 0); font-family: Georgia; font-size: medium; display: inline !important; float: none;">Dear Ms. Lovelace,</span><div><br></div><div>thank you.</div>
<ul><li>one</li></ul><div style="font-family: Arial">Kind regards</div> <div style="font-weight: bold">Grace</div>
<p style="margin: 0px">Support<br></p><p>Sent from home</p></div>`;

test('texts from word processors and web pages come out as they looked, without their clutter', async () => {
  await openNew();
  expect(await paste({ 'text/html': WORD })).toBe(
    '<p><strong>Quarterly report</strong> for <em>all</em> <span style="color: red;">teams</span>, as agreed.</p><p></p>' +
      '<ul><li><p>Income</p><ol><li><p>Licences</p></li></ol></li></ul>',
  );
  expect(await paste({ 'text/html': ONLINE_WORD_PROCESSOR })).toBe(
    '<p><span style="font-family: Arial, sans-serif; font-size: 11pt;">Dear <strong>customer</strong></span></p>',
  );
  expect(await paste({ 'text/html': FREE_OFFICE })).toBe(
    '<p><span style="font-family: &quot;Liberation Serif&quot;, serif; font-size: 18px; color: rgb(201, 33, 30);">Red text</span> and <u>more</u></p>',
  );
  expect(await paste({ 'text/html': WEB_PAGE })).toBe(
    '<h2>News</h2><p>Read <a href="https://example.com/a?b=1&amp;c=2">all of it</a></p>' +
      '<table><tbody><tr><td><p>1</p></td><td><p>2</p></td></tr></tbody></table>',
  );
  expect(await paste({ 'text/html': SPREADSHEET })).toBe(
    '<table><tbody><tr><td style="text-align: left;"><p>Tea</p></td><td style="text-align: right;"><p>12</p></td></tr></tbody></table>',
  );
  expect(await paste({ 'text/html': ALIGNED })).toBe(
    '<p style="text-align: center;">Title</p><p style="text-align: right;">Paris</p><p>Dear all</p>',
  );
  expect(
    await paste({ 'text/html': '<pre>one\n two\n</pre><p style="white-space: pre-wrap">three\n\nfour</p>' }),
  ).toBe('<p>one<br> two</p><p>three<br><br>four</p>');
  expect(
    await paste({ 'text/html': '<p>See you <img alt="👍🏽❤" src="https://example.com/a.png">!</p>' }),
  ).toBe('<p>See you 👍🏽❤!</p>');
  expect(await paste({ 'text/html': MAIL })).toBe(
    '<p>Dear Ms. Lovelace,<br><br>thank you.</p><ul><li><p>one</p></li></ul>' +
      '<p>Kind regards<br><strong>Grace</strong><br>Support</p><p>Sent from home</p>',
  );
  const text = 'one  two\r\n\r\n<b>three</b>';
  expect(await paste({ 'text/plain': text })).toMatch(/one {2}two<br><br>&lt;b&gt;three&lt;\/b&gt;/);
});

test('an empty line that is only a line break between two blocks stays one', async () => {
  await openNew();
  const close = '<p style="margin-top:0pt;margin-bottom:0pt;">';
  expect(
    await paste({ 'text/html': `<b id="docs-internal-guid-1">${close}a</p><br />${close}b</p></b>` }),
  ).toBe('<p>a<br><br>b</p>');
  const code = '<div>a</div><span><br></span><div>b</div><br><br><div>c</div>';
  expect(await paste({ 'text/html': `<div style="white-space: pre;">${code}</div>` })).toBe(
    '<p>a<br><br>b<br><br><br>c</p>',
  );
  expect(
    await paste({ 'text/html': '<p>a</p><br><br><p>b</p>\n<br>\n<ul><li>c</li><br><li>d</li></ul>' }),
  ).toBe('<p>a</p><p></p><p></p><p>b</p><p></p><ul><li><p>c</p></li><li><p>d</p></li></ul>');
  // Here it only ends a line: the block before it stands in that.
  const address = '<div style="display: inline">a</div><br><div style="float: left">b</div><br clear="all">';
  expect(await paste({ 'text/html': `${address}<div>c</div>` })).toBe('<p>a<br>b<br>c</p>');
});

test('a text from a word processor keeps its lines, sizes and pictures', async () => {
  await openNew();
  const picture = 'data:image/png;base64,iVBORw0KGgo=';
  await answerPage(page, { readCopiedPictures: [picture] });
  await paste({ 'text/html': WRITER });
  await expect
    .poll(html)
    .toBe(
      '<p><span style="font-family: &quot;Serif&quot;, serif;">One</span> <span style="font-size: 12px;">two</span></p>' +
        '<p></p><p><strong>three<br></strong></p><p>أحمد</p>' +
        '<p>你好，世界 <span style="font-family: SimHei;">你好</span></p>' +
        '<table><tbody><tr><td><p style="text-align: right;">4</p></td></tr></tbody></table>' +
        `<p>See <img src="${picture}" width="9" height="5"> it</p>`,
    );
  await page.keyboard.press('Control+z');
  expect(await html()).not.toContain('<img');
  await answerPage(page, { readCopiedPictures: [null] });
});

test('a picture that stays behind is told, a link without a marked text shows its address', async () => {
  await openNew();
  const picture = '<img src="file:///tmp/chart.png" width="300">';
  expect(await paste({ 'text/html': `<p>See ${picture} here</p>` })).toMatch(/^<p>See +here<\/p>$/);
  await page.getByRole('alert').getByText('Pictures').waitFor();
  await page.keyboard.type('. ');
  await page.getByRole('alert').waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Link' }).click();
  await page.getByRole('textbox', { name: 'Link' }).fill('example.org');
  await page.keyboard.press('Enter');
  await page.keyboard.type(' for more');
  expect(await html()).toContain('<a href="https://example.org">example.org</a> for more</p>');
});

const token = (slug: string, label: string, more = '') =>
  `<span label="${label}" ${more}data-placeholder="${slug}" class="placeholder-token">${label}</span>`;
const key = (slug: string, label: string) =>
  `<div label="${label}" data-placeholder="${slug}" class="placeholder-block">${label}</div>`;

test('placeholders, keys and formats of a stored snippet are the same when it is saved again', async () => {
  const slugs =
    'text-field multiple-choices gender am-pm random-value calculated-field another-response date-time ' +
    'clipboard-contents first-name last-name email role company full-name time-date-24h today tomorrow ' +
    'date-plus-7 date-plus-30';
  const value =
    `<p>${slugs
      .split(' ')
      .map((slug) => token(slug, `My ${slug}`))
      .join(' ')}</p>` +
    `${key('tab-key-block', '→ Tab')}${key('enter-key-block', '⏎ Enter')}` +
    `<h2 style="text-align: center;"><u>On</u> ${token('today', 'Today', 'data-format="long" ')}</h2>` +
    '<ol><li><p>H<sub>2</sub>O  <s>old</s></p></li></ol><p>ends with a space&nbsp;</p>';
  await ada.post('/secured/resources', {
    name: 'Whole',
    key: 'whole',
    type: 'text',
    value: value + withWrittenTabs('<p>a\tb</p>'),
  });
  await page.getByRole('searchbox').fill('whole');
  await page.getByRole('gridcell', { name: 'Whole', exact: true }).click();
  await text().waitFor();
  expect((await html()).replaceAll('\u00a0', '&nbsp;')).toBe(`${value}<p>a\tb</p>`);

  // A date's short form is what a chip without a format has.
  await text().locator('[data-date-format="long"]').click();
  await page.getByRole('menuitem', { name: 'Short' }).click();
  expect(await html()).not.toContain('data-format');
  await page.keyboard.type('!');
  expect(await html()).toContain('>Today</span>!</h2>');
  await text().getByRole('button', { name: 'Delete: → Tab' }).click();
  expect(await html()).not.toContain('tab-key-block');
});

test('placeholders go in where the cursor is, and typing goes on after them', async () => {
  await openNew();
  await text().click();
  await page.keyboard.type('To ');
  await form().getByRole('button', { name: 'Your Name' }).click();
  await page.keyboard.type('!');
  await form().getByRole('button', { name: 'Tab Key' }).click();
  await page.keyboard.type('next');
  const shown = await text().innerText();
  expect(shown.replace(/\s+/g, ' ')).toBe('To Your Name! → Tab Key × next');
});

test.each([
  ['Ctrl+End', () => page.keyboard.press('Control+End')],
  ['a click below it', () => page.locator('.editor-content').click({ position: { x: 200, y: 180 } })],
])('one writes on below a table: %s', async (_, go) => {
  await openNew();
  await paste({ 'text/html': '<table><tr><td>1</td><td>2</td></tr></table>' });
  await go();
  await page.locator('.ProseMirror-gapcursor').waitFor({ state: 'attached' });
  await page.keyboard.type('below');
  expect(await html()).toMatch(/<\/table><p>below<\/p>$/);
});

test.each([
  ['small', 3],
  ['large', 60],
])('the columns of a %s table follow the text at once, or when the hands rest', async (size, rows) => {
  await openNew();
  await paste({ 'text/html': `<table>${'<tr><td>1</td><td>2</td></tr>'.repeat(rows)}</table>` });
  await text().locator('td p').first().click();
  const firstColumn = (written: string[]) =>
    text().evaluate((element, written) => {
      const { editor } = element as HTMLElement & { editor: Editor };
      return written.map((words) => {
        editor.commands.insertContent(words);
        return element.querySelector('td')!.offsetWidth;
      });
    }, written);
  const [before = 0, after = 0] = await firstColumn(['w', 'ide enough']);
  if (size === 'small') expect(after).toBeGreaterThan(before + 20);
  else expect(after).toBe(before);
  const atRest = () =>
    text()
      .locator('td')
      .first()
      .evaluate((cell) => (cell as HTMLElement).offsetWidth);
  await expect.poll(atRest, { timeout: 5000 }).toBeGreaterThan(before + 20);
  expect(await html()).not.toMatch(/width|fixed/);
});

test('a text has at most 100,000 characters', async () => {
  await openNew();
  await paste({ 'text/plain': 'x'.repeat(100_000) });
  await page.keyboard.type('y');
  await form().getByText('100,000 of 100,000 characters').waitFor();
  expect(await paste({ 'text/plain': 'x'.repeat(100_001) })).toBe('<p></p>');
});

declare const revealInCode: (editor: AceLike, text: string) => boolean;
declare const revealInDocument: (editor: unknown, text: string) => void;

interface AceLike {
  getCursorPosition(): { row: number; column: number };
  getFirstVisibleRow(): number;
  getLastVisibleRow(): number;
}

const codeField = () => form().getByRole('textbox', { name: /^Content/ });
const code = () =>
  page.evaluate(() => {
    const field = document.querySelector('.ace_editor') as unknown as {
      env: { editor: { getValue(): string } };
    };
    return field.env.editor.getValue();
  });
const pasteCode = async (flavours: Record<string, string>) => {
  await codeField().focus();
  await page.keyboard.press('Control+a');
  await page.keyboard.press('Delete');
  await codeField().evaluate((field, data) => {
    const clipboardData = new DataTransfer();
    for (const [type, value] of Object.entries(data)) clipboardData.setData(type, value);
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  }, flavours);
  return code();
};

test('code keeps its tabs and its limit, and loads no language from an address', async () => {
  const asked: string[] = [];
  const failures: string[] = [];
  page.on('request', (request) => asked.push(request.url()));
  page.on('response', (response) => response.ok() || failures.push(response.url()));
  await openNew();
  await form().getByRole('button', { name: 'Code' }).click();
  await codeField().waitFor({ state: 'attached' });

  expect(await pasteCode({ 'text/plain': '\ufeffif a:\r\n\tb' })).toBe('if a:\n\tb');
  const indented = { 'text/plain': 'if a:\nb', 'text/html': '<div>if a:</div>\n<div>&#9;b &lt; c</div>' };
  expect(await pasteCode(indented)).toBe('if a:\n\tb < c');
  expect(await pasteCode({ 'text/plain': 'x'.repeat(100_001) })).toBe('');

  await pasteCode({ 'text/plain': 'if ' });
  await page.keyboard.type('a');
  await page.locator('.ace_autocomplete').waitFor();
  await page.keyboard.press('Enter');
  expect(await code()).toBe('if a\n');

  for (const language of ['Python', 'Markdown', 'HTML', 'TypeScript', 'GoLang']) {
    await form().getByRole('combobox', { name: 'Language' }).click();
    await page.getByRole('option', { name: language, exact: true }).click();
    await codeField().focus();
    await page.keyboard.type('s');
  }
  const own = page.url().split('dashboard/index.html')[0]!;
  const foreign = (url: string) =>
    !/^(?:data|blob):/.test(url) && ![own, dashboard.service.url].some((base) => url.startsWith(base));
  expect({ foreign: asked.filter(foreign), failures }).toEqual({ foreign: [], failures: [] });
});

test('a command is one line, whatever is pasted, pressed or dropped', async () => {
  await openNew();
  await form().getByRole('button', { name: 'Terminal' }).click();
  await codeField().waitFor({ state: 'attached' });
  expect(await pasteCode({ 'text/plain': 'one\r\ntwo\nthree' })).toBe('one two three');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Shift+Enter');
  expect(await code()).toBe('one two three');

  await form()
    .locator('.ace_content')
    .evaluate((element) => {
      const dataTransfer = new DataTransfer();
      dataTransfer.setData('Text', 'cd /tmp\nrm x ');
      const { x, y } = element.getBoundingClientRect();
      const place = { clientX: x + 1, clientY: y + 15, bubbles: true, cancelable: true };
      for (const type of ['dragenter', 'dragover', 'drop'])
        element.dispatchEvent(new DragEvent(type, { dataTransfer, ...place }));
    });
  expect(await code()).toBe('cd /tmp rm x one two three');
});

test('a fill-in field is shown where it stands, in text and in code', async () => {
  const lines = Array.from({ length: 200 }, (_, line) => `line ${line}`).join('\n');
  for (const name of ['revealInCode', 'revealInDocument']) {
    const source = readFileSync(join(EDITOR, `${name}.ts`), 'utf8');
    // Its imports are types, which go.
    const content = `${stripTypeScriptTypes(source)}\nwindow.${name} = ${name};`;
    await page.addScriptTag({ type: 'module', content });
  }
  await openNew();
  await paste({ 'text/plain': `${lines}\nDear [#name#]` });
  const selected = await text().evaluate(async (element) => {
    element.closest('.editor-content')!.scrollTop = 0;
    revealInDocument((element as unknown as { editor: unknown }).editor, '[#name#]');
    await new Promise((resolve) => setTimeout(resolve, 100));
    return String(getSelection());
  });
  expect(selected).toBe('[#name#]');
  await expect
    .poll(() => text().evaluate((e) => e.closest('.editor-content')!.scrollTop))
    .toBeGreaterThan(1000);

  await form().getByRole('button', { name: 'Code' }).click();
  await pasteCode({ 'text/plain': `${lines}\nhello([#name#])\n${lines}` });
  const place = await page.evaluate(async () => {
    const { editor } = (document.querySelector('.ace_editor') as unknown as { env: { editor: AceLike } }).env;
    revealInCode(editor, '[#name#]');
    await new Promise((resolve) => setTimeout(resolve, 800));
    const { row, column } = editor.getCursorPosition();
    const isInView = editor.getFirstVisibleRow() < row && row < editor.getLastVisibleRow();
    return { row, column, isInView };
  });
  expect(place).toEqual({ row: 200, column: 6, isInView: true });
});

test('fields, choices and dates are one thing to the hands, and keep what is bold', async () => {
  await openNew();
  const { keyboard } = page;
  const words = () =>
    text().evaluate((element) =>
      (element as HTMLElement & { editor: { getText(): string } }).editor.getText(),
    );
  await text().focus();
  await keyboard.type('Dear [#name#]!');
  await keyboard.press('ArrowLeft');
  await keyboard.press('ArrowLeft');
  await keyboard.type('Mr ');
  expect(await words()).toBe('Dear Mr [#name#]!');
  await keyboard.press('Delete');
  expect(await words()).toBe('Dear Mr !');
  await keyboard.press('Control+z');
  expect(await words()).toBe('Dear Mr [#name#]!');

  await keyboard.press('End');
  await keyboard.press('Enter');
  await keyboard.press('Control+b');
  await page.getByRole('button', { name: 'Tomorrow' }).click();
  await keyboard.type(' it is');
  expect(await html()).toMatch(/<strong><span [^>]*>Tomorrow<\/span> it is<\/strong>/);

  await page.getByRole('button', { name: 'Add Choice' }).click();
  await page.getByLabel('List name').fill('day');
  for (const key of ['Enter', 'Monday', 'Enter', 'Tuesday', 'Control+Enter']) {
    if (key.endsWith('day')) await keyboard.type(key);
    else await keyboard.press(key);
  }
  await page.locator('[data-choice-dialog]').waitFor({ state: 'hidden' });
  await keyboard.type(' at last');
  expect(await words()).toContain('[#day#] at last');
  await text().getByText('day', { exact: true }).click();
  await page.locator('[data-choice-dialog] .ProseMirror').getByText('Monday').waitFor();
  await page.locator('[data-choice-dialog]').getByRole('button', { name: 'Cancel' }).click();
});
