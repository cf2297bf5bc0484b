import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { snippet } from '../testing/client.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';
import { convertRow } from './convertRow.ts';
import { readSnippetFile } from './readSnippetFile.ts';

const read = (content: string) => {
  const file = readSnippetFile(content);
  return file && { format: file.format, rows: file.rows.map(convertRow) };
};

const files: [name: string, format: string, content: string][] = [
  [
    'nested JSON',
    'json',
    '{"folders":[{"name":"Mail","snippets":[{"name":"Greeting","shortcut":"/hi","html":"<b>Hi</b>"}]}]}',
  ],
  ['YAML', 'yaml', 'matches:\n  - trigger: "/hi"\n    label: Greeting\n    replace: "Hi"\n'],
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
  ['text with tabs', 'csv', '/hi\tHi\tGreeting\nx\ty\n'],
];

test.each(files)('reads %s', (_, format, content) => {
  const file = read(content);
  expect(file?.format).toBe(format);
  expect(file?.rows[0]).toMatchObject({ fields: { prefix: '/', key: 'hi', name: 'Greeting', type: 'text' } });
  expect(JSON.stringify(file?.rows[0])).toMatch(/<(b|p)>Hi</);
});

test.each(['', 'Dear Sir or Madam', '{"broken": ', '<html><body>Page</body></html>', '[1,2]', 'a: b\nc: d'])(
  'finds nothing in %j',
  (content) => expect(read(content)).toBeNull(),
);

test('says of each row why it can’t be used', () => {
  const reason = (trigger: unknown, value: unknown) => {
    const row = convertRow({ trigger, value, name: null, html: false });
    return 'reason' in row ? row.reason : triggerAndValue(row.fields);
  };
  const triggerAndValue = ({ prefix, key, value }: { prefix: string | null; key: string; value: string }) =>
    `${prefix ?? ''}${key} ${value}`;
  expect(reason(';two words', 'x')).toBe('triggerHasWhitespace');
  expect(reason(`;${'x'.repeat(25)}`, 'x')).toBe('triggerTooLong');
  expect(reason(';;;', 'x')).toBe('triggerNotTypeable');
  expect(reason(null, 'x')).toBe('triggerMissing');
  expect(reason('a', ' ')).toBe('valueEmpty');
  expect(reason('a', '{{mydate}}')).toBe('valuePlaceholderOnly');
  expect(reason('a', { nested: true })).toBe('valueNotText');
  expect(reason('a', 'x'.repeat(100_001))).toBe('valueTooLong');
  expect(reason(':date:', '1 < 2\nnext')).toBe(':date <p>1 &lt; 2</p><p>next</p>');
  expect(reason('a', 'Dear %filltext:name=first name%, $& {cursor}')).toBe(
    'a <p>Dear [#first_name#], $&amp; </p>',
  );
});

test.each([
  ['a field that never ends', `%fill:${'a'.repeat(1_000_000)}`],
  ['a form that never ends', `{formtext:${'name='.repeat(200_000)}`],
  ['forms within forms', '{formtext:'.repeat(100_000)],
  ['a bracket that never closes', `{${'a'.repeat(1_000_000)}`],
  ['nothing but spaces between two words', `a${' '.repeat(1_000_000)}b`],
])('gets over a megabyte of %s', (_, value) => {
  const [row] = read(JSON.stringify([{ trigger: ';x', text: value }]))!.rows;
  expect(row).toEqual({ label: ';x', reason: 'valueTooLong' });
});

test.each([
  ['YAML', `a: ${'['.repeat(5_000_000)}`],
  ['YAML lists', `a: 1\n${'- '.repeat(2_500_000)}`],
  ['XML', '<a>'.repeat(1_600_000)],
  ['JSON', '['.repeat(5_000_000)],
])('takes %s without a bottom for no file of snippets', (_, content) => {
  expect(read(content)).toBeNull();
});

test('turns the fields of other programs into its own', () => {
  const text =
    '%fill:first% %filltext:name=last name:default=x% {formtext: name=city; default=y} {formtext:}';
  expect(JSON.stringify(read(JSON.stringify([{ trigger: ';x', text }]))?.rows)).toContain(
    '[#first#] [#last_name#] [#city#] {formtext:}',
  );
});

describe('the import', () => {
  let service: TestService;
  beforeAll(async () => {
    service = await startTestService();
  });
  afterAll(() => service.stop());

  test('brings an export back as it was', async () => {
    const [ann, bob] = [await service.signUp('ann'), await service.signUp('bob')];
    const folder = (await ann.post('/secured/resource-folders', { name: 'Mail, "new"' })).data.id;
    const choices = [{ name: 'who', options: [{ label: 'A, B', html: '<i>"A"</i>' }] }];
    await ann.post(
      '/secured/resources',
      snippet('rich', {
        value: '<p>[#who#],\n"x"</p>',
        variableChoices: choices,
        resource_folders_ids: [folder],
      }),
    );
    await ann.post(
      '/secured/resources',
      snippet('code', {
        type: 'code',
        value: '  if (a < b)\n\treturn;\n',
        language: 'c',
        theme: 'dark',
        tabSize: 8,
        prefix: null,
      }),
    );
    const content = (await ann.post('/secured/resources/export')).body;

    const preview = (await bob.post('/secured/resources-import/preview', { content })).data;
    expect(preview).toMatchObject({
      total: 4,
      canImport: true,
      replacesSamples: [';hello', ';email'],
      unconvertible: 0,
    });
    expect((await bob.post('/secured/resources-import/commit', { content })).data).toMatchObject({
      imported: 4,
      failed: 0,
    });
    const library = async (client: typeof ann) =>
      (await client.get('/secured/resources?orderDirection=asc')).data.map(
        ({
          id,
          user_id,
          resource_folders_ids,
          createdAt,
          created_at,
          updatedAt,
          updated_at,
          ...row
        }: Record<string, unknown>) => row,
      );
    expect(await library(bob)).toEqual(await library(ann));
  });

  test('takes what was chosen, once, and never over a snippet of one’s own', async () => {
    const eve = await service.signUp('eve');
    await eve.post('/secured/resources', snippet('mine'));
    const content = 'trigger,text\n;mine,Theirs\n;new,One\n;NEW,Two\n;other,Three\n;left,Four\n';
    const preview = (await eve.post('/secured/resources-import/preview', { content })).data;
    expect(preview.collisionsExisting).toEqual([';mine']);
    const selectedKeys = [';mine', ';new', ';other'];
    expect((await eve.post('/secured/resources-import/commit', { content, selectedKeys })).data).toEqual({
      imported: 2,
      skipped: 2,
      skippedExisting: 1,
      skippedDuplicate: 1,
      failed: 0,
    });
    const again = (await eve.post('/secured/resources-import/commit', { content, selectedKeys })).data;
    expect(again).toMatchObject({ imported: 0, skippedExisting: 3 });
  });

  test('refuses a file that is too large, and reads an unknown one as such', async () => {
    const dan = await service.signUp('dan');
    const preview = (content: string) => dan.post('/secured/resources-import/preview', { content });
    expect((await preview('x'.repeat(5 * 1024 * 1024 + 1))).status).toBe(413);
    expect((await preview('Dear Sir or Madam')).data).toMatchObject({
      canImport: false,
      total: 0,
      unconvertible: 0,
    });
  });
});
