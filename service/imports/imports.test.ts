import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { snippet } from '../testing/client.ts';
import { startModelEndpoint } from '../testing/modelEndpoint.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.stop());

const IMPORT = '/secured/resources-import';

const library = async (client: Awaited<ReturnType<TestService['signUp']>>) =>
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

test('brings an export back as it was, whatever its snippets hold', async () => {
  const [ann, bob] = [await service.signUp('ann'), await service.signUp('bob')];
  const folder = (await ann.post('/secured/resource-folders', { name: 'Mail, "new"' })).data.id;
  const choices = [{ name: 'who', options: [{ label: 'A, B', html: '<i>"A"</i>' }] }];
  const email = '<p><span label="E" data-placeholder="email" class="placeholder-token">E</span></p>';
  const snippets = [
    snippet('rich', {
      value: '<p>[#who#],\n"x"</p>',
      variableChoices: choices,
      resource_folders_ids: [folder],
    }),
    snippet('code', {
      type: 'code',
      value: '  if (a < b)\n\treturn "\\";\n',
      language: 'c',
      tabSize: 8,
      prefix: null,
    }),
    snippet('rich', { value: '<p>a second one on this trigger</p>', name: 'n'.repeat(70) }),
    snippet('mail', { value: email }),
    snippet('run', { type: 'terminal', value: 'ls -la | grep "x"' }),
    snippet('field', { value: '{{name}}' }),
    snippet('blank', { value: '<p>&nbsp;</p>' }),
    snippet('picture', { value: '<p><img src="data:image/png;base64,AA=="></p>' }),
  ];
  for (const body of snippets) expect((await ann.post('/secured/resources', body)).status).toBe(201);
  const content = (await ann.post('/secured/resources/export')).body;

  const preview = (await bob.post(`${IMPORT}/preview`, { content })).data;
  expect(preview).toMatchObject({ total: 10, replacesSamples: [';hello', ';email'], unconvertible: 0 });
  expect((await bob.post(`${IMPORT}/commit`, { content })).data).toMatchObject({ imported: 10, failed: 0 });
  expect(await library(bob)).toEqual(await library(ann));
});

test('an import of an export that broke off is completed, and brings nothing twice', async () => {
  const [ann, bob] = [await service.signUp('nora'), await service.signUp('otto')];
  const two = [snippet('sig', { value: 'One' }), snippet('sig', { value: 'Two' })];
  for (const body of [...two, two[0]]) await ann.post('/secured/resources', body);
  const content = (await ann.post('/secured/resources/export')).body;
  // As far as the first attempt came.
  await bob.post('/secured/resources', two[0]);
  const preview = async () => (await bob.post(`${IMPORT}/preview`, { content })).data;
  const { items, collisionsExisting } = await preview();
  expect(items.map(({ exists }: { exists: boolean }) => exists)).toEqual([false, false, true, false, false]);
  expect(collisionsExisting).toEqual([]);
  const commit = async () =>
    (await bob.post(`${IMPORT}/commit`, { content, selectedKeys: [';hello', ';email', ';sig'] })).data;
  expect(await commit()).toMatchObject({ imported: 4, skippedExisting: 1 });
  const keys = (rows: { key: string; value: string }[]) => rows.map(({ key, value }) => key + value).sort();
  expect(keys(await library(bob))).toEqual(keys(await library(ann)));
  expect(await commit()).toMatchObject({ imported: 0, skippedExisting: 5 });
  expect((await preview()).collisionsExisting).toEqual([';hello', ';email', ';sig']);
});

test('takes what was chosen, once, and never over a snippet of one’s own', async () => {
  const eve = await service.signUp('eve');
  await eve.post('/secured/resources', snippet('mine'));
  const content = 'trigger,text\n;mine,Theirs\n;new,One\n;NEW,Two\n;other,Three\n;left,Four\n';
  const preview = (await eve.post(`${IMPORT}/preview`, { content })).data;
  expect(preview.collisionsExisting).toEqual([';mine']);
  const selectedKeys = [';mine', ';new', ';other'];
  const commit = async (keys = selectedKeys) =>
    (await eve.post(`${IMPORT}/commit`, { content, selectedKeys: keys })).data;
  // The second asks while the first is at work, as after a broken connection.
  const answers = await Promise.all([commit(), commit()]);
  // Either may arrive first.
  const [first, again] = answers.sort((one, other) => other.imported - one.imported);
  expect(first).toEqual({
    imported: 2,
    skipped: 2,
    skippedExisting: 1,
    skippedDuplicate: 1,
    failed: 0,
    failedTriggers: [],
  });
  expect(again).toMatchObject({ imported: 0, skippedExisting: 3 });
  // The window never sends what is there already.
  expect(await commit([';left'])).toMatchObject({ imported: 1, skipped: 3, skippedExisting: 3 });
});

test('a large library comes in while others are answered, also when the window has gone', async () => {
  const [dan, other] = [await service.signUp('dan'), await service.signUp('other')];
  const rows = Array.from({ length: 28_000 }, (_, index) => `";t${index}","Text ${index}\n  more"`);
  const content = rows.join('\n');
  const abort = new AbortController();
  const gone = fetch(`${service.url}/api/v1${IMPORT}/commit`, {
    method: 'POST',
    headers: { authorization: `Bearer ${dan.accessToken}`, 'content-type': 'application/json' },
    body: JSON.stringify({ content }),
    signal: abort.signal,
  }).catch(() => 'gone');
  setTimeout(() => abort.abort(), 50);
  expect(await gone).toBe('gone');
  let asked = 0;
  await expect
    .poll(
      async () => {
        await other.get('/secured/resources-count');
        asked += 1;
        return (await dan.get('/secured/resources-count')).data;
      },
      { timeout: 50_000, interval: 5 },
    )
    .toBe(28_002);
  expect(asked).toBeGreaterThan(5);
});

test('a piece that can’t be saved costs only itself, also where it brought a folder', async () => {
  const ida = await service.signUp('ida');
  service.service.db.change(`CREATE TEMP TRIGGER refuse BEFORE INSERT ON snippets WHEN new.key = 'bad'
    BEGIN SELECT raise(ABORT, 'refused'); END`);
  const rows = Array.from({ length: 450 }, (_, index) => `;,t${index},Name ${index},text,x,Mail`);
  const content = ['Prefix,Key,Name,Type,Value,Folder', ';,bad,Name,text,x,Mail', ...rows].join('\r\n');
  expect((await ida.post(`${IMPORT}/commit`, { content })).data).toMatchObject({
    imported: 251,
    failed: 200,
  });
  const [folder] = (await ida.get('/secured/resource-folders')).data;
  expect((await ida.get(`/secured/resources-count?folderId=${folder.id}`)).data).toBe(200);
  service.service.db.change('DROP TRIGGER refuse');
});

describe('a file that can’t be used', () => {
  test('is refused when it is too large, unless it is an export of this program', async () => {
    const kim = await service.signUp('kim');
    const preview = async (content: string) => (await kim.post(`${IMPORT}/preview`, { content })).status;
    const long = 'x'.repeat(5 * 1024 * 1024 + 1);
    expect(await preview(long)).toBe(413);
    expect(await preview(`Prefix,Key,Name,Type,Value,Folder\r\n;,a,Name,text,${long}`)).toBe(200);
  });

  test('is no error when it holds no snippets', async () => {
    const lee = await service.signUp('lee');
    expect((await lee.post(`${IMPORT}/preview`, { content: 'Dear Sir or Madam' })).data).toMatchObject({
      canImport: false,
      total: 0,
      unconvertible: 0,
    });
  });
});

test('a file that nobody knows is read by AI, paid only when there is something in it', async () => {
  const found = [{ trigger: ';hi', name: 'Greeting', value: 'Hello' }];
  const model = await startModelEndpoint((text) =>
    text.includes('hi') ? `\`\`\`json\n${JSON.stringify(found)}\n\`\`\`` : '[]',
  );
  const own = await startTestService({ outside: model.outside, charges: true });
  const pat = await own.signUp('pat');
  const ask = async (content: string) => (await pat.post(`${IMPORT}/ai-preview`, { content })).data;
  const credits = () => own.service.db.value('SELECT ai_credits FROM accounts WHERE id = ?', pat.id);

  expect(await ask('empty')).toMatchObject({ aiRead: true, canImport: false });
  expect(credits()).toBe(100);
  const preview = await ask('== hi ==\nHello');
  expect(preview).toMatchObject({
    aiRead: true,
    total: 1,
    items: [{ prefix: ';', key: 'hi', value: 'Hello' }],
  });
  expect(credits()).toBe(90);
  const pairs = [{ trigger: ';hi', name: 'Greeting', value: 'Hello' }];
  expect((await pat.post(`${IMPORT}/commit`, { content: '== hi ==\nHello', pairs })).data.imported).toBe(1);
  model.answer = () => '[{"trigger": ";cut';
  expect((await pat.post(`${IMPORT}/ai-preview`, { content: 'hi' })).status).toBe(502);
  expect(credits()).toBe(90);
  await own.stop();
  await model.stop();
});

test('placeholders are called what they are called in the program of whoever imports them', async () => {
  const kai = await service.signUp('kai');
  const placeholderNames = { 'clipboard-contents': 'Zwischenablage' };
  const file = { content: ';clip,"so: %clipboard"\n;b,x', placeholderNames };
  expect((await kai.post(`${IMPORT}/preview`, file)).data.items[0].value).toBe('so: Zwischenablage');
  await kai.post(`${IMPORT}/commit`, file);
  expect((await library(kai)).find((row: { key?: unknown }) => row.key === 'clip')!.value).toMatch(
    />Zwischenablage<\/span>/,
  );
  const markup = { 'clipboard-contents': '"><img>' };
  expect((await kai.post(`${IMPORT}/preview`, { ...file, placeholderNames: markup })).status).toBe(400);
});
