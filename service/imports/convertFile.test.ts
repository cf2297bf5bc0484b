import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { regexHtmlToPlainText } from '#shared/snippet/htmlToPlainText.ts';
import { convertFile, triggerOf } from './convertFile.ts';
import { readSnippetFile } from './formats/readSnippetFile.ts';

const read = (content: string) => {
  const file = readSnippetFile(content);
  return file && { format: file.format, ...convertFile(file) };
};

/** What is typed, with placeholders and keys in angle brackets. */
const typed = (content: string) =>
  Object.fromEntries(
    read(content)!.rows.map(({ fields }) => {
      const { type, value } = fields;
      const text = value
        .replace(
          /<span label="[^"]*"(?: data-format="(\w+)")? data-placeholder="([\w-]+)"[^>]*>[^<]*<\/span>/g,
          (_, format, slug) => `‹${slug}${format ? ` ${format}` : ''}›`,
        )
        .replace(/(?:<\/p>)?<div label="[^"]*" data-placeholder="(\w+)-key-block".*?<\/div>/g, '‹$1›');
      const isHtml = type === 'text' && text.startsWith('<');
      return [triggerOf(fields), isHtml ? regexHtmlToPlainText(text).replace(/\n\n$/, '') : text];
    }),
  );

const refusals = (content: string) =>
  Object.fromEntries(read(content)!.refused.map(({ label, reason }) => [label, reason]));

const matches = (text: string) => `matches:\n${text}`;
const match = (value: string, more = '') =>
  matches(`  - trigger: :x\n    replace: ${JSON.stringify(value)}\n${more}`);
const variable = (type: string, params: string) =>
  `    vars:\n      - name: v\n        type: ${type}\n        params: ${params}\n`;
const csv = (value: string) => `;x,"${value.replaceAll('"', '""')}"\n;y,%clipboard\n`;

test('a snippet that is but a placeholder is named by what that inserts', () => {
  const date = match('{{v}}', variable('date', '{format: "%d.%m.%Y"}'));
  expect(read(date)?.rows[0]?.fields.name).toBe("Today's Date");
});

test.each([
  [
    'JSON',
    'json',
    '{"folders":[{"name":"Mail","snippets":[{"name":"Greeting","shortcut":"/hi","html":"<b>Hi</b>"}]}]}',
  ],
  ['YAML', 'yaml', '# Mine\n"matches":\n  - "trigger": "/hi"\n    "label": Greeting\n    "replace": "Hi"\n'],
  [
    'a property list',
    'plist',
    `<?xml version="1.0"?><plist version="1.0"><dict><key>snippets</key><array><dict>
      <key>abbreviation</key><string>/hi</string><key>label</key><string>Greeting</string>
      <key>plainText</key><string>Hi</string></dict></array></dict></plist>`,
  ],
  [
    'XML',
    'xml',
    '<library><item><abbreviation>/hi</abbreviation><label>Greeting</label><text>Hi</text></item><item><abbreviation>x</abbreviation><text>y</text></item></library>',
  ],
  ['CSV with a header', 'csv', 'Abbreviation,Content,Label\n/hi,Hi,Greeting\n'],
  ['CSV without one', 'csv', '"/hi","Hi","Greeting"\n"x","y"\n'],
  ['CSV that names its delimiter', 'csv', 'sep=;\r\nAbbreviation;Content;Label\r\n/hi;Hi;Greeting\r\n'],
  ['text with tabs', 'csv', '/hi\tHi\tGreeting\nx\ty\n'],
])('reads %s', (_, format, content) => {
  const file = read(content);
  expect(file?.format).toBe(format);
  expect(file?.rows[0]?.fields).toMatchObject({ prefix: '/', key: 'hi', name: 'Greeting', type: 'text' });
  expect(typed(content)['/hi']).toBe('Hi');
});

test('a table may have the headings of the program’s own lists, in each of its languages', () => {
  const folder = join(import.meta.dirname, '..', '..', 'src', 'shared', 'locales');
  for (const file of readdirSync(folder)) {
    const { columnKey, columnName, columnValue } = JSON.parse(
      readFileSync(join(folder, file), 'utf8'),
    ).manageResources;
    const rows = read(`${columnKey};${columnName};${columnValue}\nsig;Signature at work;Bye\n`)?.rows ?? [];
    const found = rows.map(({ fields: { key, name, value } }) => ({ file, key, name, value }));
    expect(found).toEqual([
      { file, key: 'sig', name: 'Signature at work', value: expect.stringContaining('Bye') },
    ]);
  }
});

test.each([
  ['sig;Work;Best regards, yours truly\nhi;Hello;Hi there\n'],
  ['sig;Best regards, yours truly;Work\nhi;Hi there;Hello\n'],
  // Without blanks between words the letters count.
  ['sig;问候;此致敬礼，祝您工作顺利\n'],
])('without known headings the longer column is the text: %j', (content) => {
  const { name, value } = read(content)!.rows[0]!.fields;
  expect(value.length).toBeGreaterThan(name.length);
});

test.each([
  [
    '!a,https://a.example/text-level-semantics.html,a (Link)\n',
    { '!a': ['https://a.example/text-level-semantics.html', 'a (Link)'] },
  ],
  [
    '1.1,https://a.example/#text,1.1 Non-text Content (URL)\n',
    { 11: ['https://a.example/#text', '1.1 Non-text Content (URL)'] },
  ],
  [
    ':grin,😀,Grinning face\n:heart,❤️,Red heart\n',
    { ':grin': ['😀', 'Grinning face'], ':heart': ['❤️', 'Red heart'] },
  ],
  [
    'bd;twice daily;Prescription\ntds;at noon;Prescription\n',
    { bd: ['twice daily', 'Prescription'], tds: ['at noon', 'Prescription'] },
  ],
  ['Kürzel;Textbaustein;;\nsig;Beste Grüße;;\n', { sig: ['Beste Grüße', 'Beste Grüße'] }],
  ['Abréviation;Nom;Texte\nsig;Au travail;Bien à vous\n', { sig: ['Bien à vous', 'Au travail'] }],
  [
    'Kürzel\tThema\tBaustein\nsig\tPost\t"Beste Grüße,\nTom Baumann"\n',
    { sig: ['Beste Grüße,\nTom Baumann', 'Beste Grüße,'] },
  ],
  [
    'vg,Gruß privat,Viele Grüße\nmfg,Gruß formell,Mit freundlichen Grüßen\n',
    { vg: ['Viele Grüße', 'Gruß privat'], mfg: ['Mit freundlichen Grüßen', 'Gruß formell'] },
  ],
  [
    'Code,Title,Text\nbr,Formal greeting,Kind regards\n',
    { Code: ['Text', 'Title'], br: ['Kind regards', 'Formal greeting'] },
  ],
  ['Kürzel;Bezeichnung;Textbaustein\nvg;Gruß privat;Viele Grüße\n', { vg: ['Viele Grüße', 'Gruß privat'] }],
  ['Kürzel;Inhalt;Textbaustein\nvg;Viele Grüße;Gruß\n', { vg: ['Viele Grüße', 'Viele Grüße'] }],
  ['Kürzel;Gruppe;Bezeichnung\nzB;Alltag;zum Beispiel\n', { zB: ['zum Beispiel', 'zum Beispiel'] }],
  ['Kürzel;Geändert;Baustein\ndk;05.01.2024 14:33;Danke\n', { dk: ['Danke', 'Danke'] }],
  ['Keyword,Message,UUID\nty,Thanks,1b4e28ba-2fa1-11d2-883f-0016d3cca427\n', { ty: ['Thanks', 'Thanks'] }],
  ['Kürzel;Deutsch;Englisch\nbis;Bis bald;See you soon\n', { bis: ['Bis bald', 'Bis bald'] }],
  ['mah;Zahlungserinnerung;Bitte zahlen Sie\n', { mah: ['Bitte zahlen Sie', 'Zahlungserinnerung'] }],
  [';a,alpha,α\n;om,Greek omega,Ω\n', { ';a': ['α', 'alpha'], ';om': ['Ω', 'Greek omega'] }],
  ['qm,m²,square metre\n', { qm: ['m²', 'square metre'] }],
  ['tel,My mobile,+4917012345678\n', { tel: ['+4917012345678', 'My mobile'] }],
  [
    'Code;Reply;Contact\nty;Thank you for your message;ann@example.com\n',
    { Code: ['Reply', 'Contact'], ty: ['Thank you for your message', 'ann@example.com'] },
  ],
  ['br,Best regards,تحية ختامية\n', { br: ['Best regards', 'تحية ختامية'] }],
])('texts and names are not taken for each other: %j', (content, expected) => {
  const rows = read(content)!.rows.map(({ fields }) => [
    triggerOf(fields),
    [typed(content)[triggerOf(fields)], fields.name],
  ]);
  expect(Object.fromEntries(rows)).toEqual(expected);
});

test.each(['', 'Dear Sir or Madam', '{"broken": ', '<html><body>Page</body></html>', '[1,2]', 'a: b\nc: d'])(
  'finds nothing in %j',
  (content) => expect(read(content)).toBeNull(),
);

test.each([
  'a\nb\n\n\n  c  d\te\n',
  '😀',
  '<p>\n\t<b>1 < 2 & "3"</b>\n</p>',
  '<3',
  'press [TAB]',
  '{{name}} and [[name]] and %Y',
])('%j is typed as it was written', (text) => {
  expect(typed(match(text))[':x']).toBe(text);
});

test.each([
  [match('on {{v}}', variable('date', '{format: "%Y-%m-%d"}')), 'on ‹today iso›'],
  [match('{{v}}.', variable('date', '{format: "%d.%m.%Y", offset: 604800}')), '‹date-plus-7›.'],
  [match('<{{ v }}>$|$', variable('clipboard', '{}')), '<‹clipboard-contents›>'],
  [match('{{v}}', variable('echo', '{echo: "a  b"}')), 'a  b'],
  [match('{{v}}', `${variable('match', '{trigger: ":y"}')}  - trigger: :y\n    replace: inner\n`), 'inner'],
  [matches('  - trigger: :x\n    form: "Hi [[first name]]"\n'), 'Hi [#first_name#]'],
  [matches('  - trigger: :x\n    markdown: "**Hi** [you](https://a.example)\\n\\nB"\n'), 'Hi you\n\nB'],
  [csv('Due %@+30D%B %e, %Y %|'), 'Due ‹date-plus-30 long› '],
  [csv('%filltext:name=last name:default=x%%key:tab%%fill:city%'), '[#last_name#]‹tab›[#city#]'],
  [csv('<%snippet:;y%>'), '<‹clipboard-contents›>'],
  [';x,100%discount\n', '100%discount'],
  [';x,%date:~4% {time: 10} {user: name}\n', '%date:~4% {time: 10} {user: name}'],
  [';x,{time: YYYY-MM-DD}\n', '‹today iso›'],
])('turns the placeholders of %j into its own', (content, text) => {
  expect(Object.values(typed(content))[0]).toBe(text);
});

test('turns the commands in braces into its own', () => {
  const text =
    '{formtext: name=city}, {time: YYYY-MM-DD; shift=+1D}{key: enter}{cursor}{user: email} {x} { }';
  const file = JSON.stringify({ snippets: [{ name: 'a', shortcut: '/x', type: 'text', text }] });
  expect(typed(file)['/x']).toBe('[#city#], ‹tomorrow iso›‹enter›‹email› {x} { }');
});

test.each([
  [csv('%fillpopup:name=who:you:default=all of you:you%')],
  [JSON.stringify([{ name: 'a', shortcut: ';x', text: '{formmenu: you; default=all of you; name=who}' }])],
  [match('{{v.who}}', variable('form', '{fields: {who: {type: choice, values: [you, all of you]}}}'))],
  [
    matches(
      '  - trigger: ;x\n    form: "[[who]]"\n    form_fields: {who: {type: list, values: "you\\nall of you"}}',
    ),
  ],
])('keeps the choices of %j', (content) => {
  expect(read(content)?.rows[0]?.fields).toMatchObject({
    value: '[#who#]',
    variableChoices: [
      {
        name: 'who',
        options: [
          { label: 'you', html: '<p>you</p>' },
          { label: 'all of you', html: '<p>all of you</p>' },
        ],
      },
    ],
  });
});

test('braces that hold no name are a text', () => {
  const text = '{{< gist GIT_USER_NAME GIST_ID >}}';
  expect(refusals(`;gist,${text}\n;b,x`)).toEqual({});
});

test('says of each row why it can’t be used', () => {
  const rows = [
    ';two words,x',
    `;${'x'.repeat(25)},x`,
    ';;;,x',
    ',x',
    ';empty," "',
    ';only,{{mydate}}',
    `;long,${'x'.repeat(100_001)}`,
    ';time,at %fillpart:name=a%x%fillpartend%',
    ';good,x',
    ';good2,x',
    ';good3,x',
    ';good4,x',
    ';good5,x',
  ];
  expect(refusals(rows.join('\n'))).toEqual({
    ';two words': 'triggerHasWhitespace',
    [`;${'x'.repeat(25)}`]: 'triggerTooLong',
    ';;;': 'triggerNotTypeable',
    x: 'triggerMissing',
    ';empty': 'valueEmpty',
    ';only': 'valuePlaceholderOnly',
    ';long': 'valueTooLong',
    ';time (fillpart)': 'valueNoCounterpart',
  });
  const file = matches(
    [
      '  - regex: ":d(?P<n>\\\\d)"\n    label: A date\n    replace: x',
      '  - trigger: :ip\n    replace: "{{v}}"\n    vars: [{name: v, type: shell, params: {cmd: ip}}]',
      '  - trigger: :pic\n    image_path: a.png',
      '  - trigger: :time\n    replace: "{{v}}"\n    vars: [{name: v, type: date, params: {format: "%H:%M"}}]',
      '  - trigger: :nest\n    replace: {a: b}',
    ].join('\n'),
  );
  expect(refusals(file)).toEqual({
    'A date': 'triggerIsPattern',
    ':ip (shell)': 'valueNoCounterpart',
    ':pic': 'valueNotText',
    ':time (%H:%M)': 'valueNoCounterpart',
    ':nest': 'valueNotText',
  });
});

test.each([
  ['Prefix;Key;Name;Type;Value;Folder\r\n";";hi;Greeting;text;"<p>A; B</p>";Mail\r\n', 'Mail'],
  [
    '"Prefix","Key","Name","Type","Value","Folder"\n";","hi","Greeting","text","<p>A; B</p>","Mail"\n',
    'Mail',
  ],
  // Without the columns that were empty.
  ['Prefix,Key,Name,Type,Value\r\n;,hi,Greeting,text,<p>A; B</p>\r\n', ''],
])('an own export that a spreadsheet has saved is still one: %j', (content, folder) => {
  expect(read(content)).toMatchObject({
    format: 'own',
    rows: [{ fields: { prefix: ';', key: 'hi', value: '<p>A; B</p>' }, folder }],
  });
});

test('signs that a trigger can’t hold are left out only where that leaves a trigger of its own', () => {
  const file = read(':date:,1\na^,2\n;ab,3\n;a-b,4\n;c.d,5\n;c-d,6\n;c.d,7\n');
  expect(file?.rows.map(({ written, fields }) => [written, triggerOf(fields), fields.value])).toEqual([
    [':date:', ':date', '1'],
    [';ab', ';ab', '3'],
    [';c.d', ';cd', '5'],
    [';c.d', ';cd', '7'],
  ]);
  expect(file?.refused.map(({ label }) => label)).toEqual(['a^', ';a-b', ';c-d']);
});

test.each([
  ['";sig","Regards, Tom"\n";b","x"', { ';sig': 'Regards, Tom', ';b': 'x' }],
  ['sig;Regards, Tom\nb;x, y', { sig: 'Regards, Tom', b: 'x, y' }],
  [String.raw`;a,"say \"hi\", you"` + '\n;b,"x"', { ';a': 'say "hi", you', ';b': 'x' }],
  [';a,"say "hi" you"\n;b,x', { ';a': 'say "hi" you', ';b': 'x' }],
  [';a,"never closed\n;b,"x"\n;c,"y"', { ';a': 'never closed', ';b': 'x', ';c': 'y' }],
])('reads the cells of %j', (content, expected) => {
  expect(typed(content)).toEqual(expected);
});

test('an entry that can’t be read costs itself, never the file', () => {
  const file = matches(
    '  - trigger: :a\n    replace: x\n  - trigger: :b\n    replace: "un"quoted\n  - trigger: :c\n    replace: 007\n',
  );
  expect(typed(file)).toEqual({ ':a': 'x', ':c': '007' });
  expect(refusals(file)).toEqual({ ':b': 'other' });
});

test.each([
  ['a field that never ends', `;x,%fill:${'a'.repeat(1_000_000)}`],
  ['fields within fields', `;x,${'%fill:'.repeat(100_000)}`],
  ['forms within forms', `;x,${'{formtext:'.repeat(100_000)}`],
  ['quotes that never close', ';x,"'.repeat(300_000)],
  ['texts that are cut off', Array.from({ length: 50_000 }, (_, index) => `;x${index},"x`).join('\n')],
  ['what is no address', `;x,${'@'.repeat(1_000_000)} b,c`],
  ['spaces between two words', `;x,a${' '.repeat(1_000_000)}b`],
  [
    'snippets within snippets',
    Array.from(
      { length: 3000 },
      (_, i) => `;x${i},${'y'.repeat(9000 / 9)}%snippet:;x${i + 1}%%snippet:;x${i + 1}%`,
    ).join('\n'),
  ],
  ['YAML without a bottom', `a: ${'['.repeat(5_000_000)}`],
  ['YAML lists without a bottom', `a: 1\n${'- '.repeat(2_500_000)}`],
  ['XML without a bottom', '<a>'.repeat(1_600_000)],
  ['JSON without a bottom', '['.repeat(1_000_000)],
])('gets over a megabyte of %s', (_, content) => {
  const before = performance.now();
  read(content);
  expect(performance.now() - before).toBeLessThan(20_000);
});
