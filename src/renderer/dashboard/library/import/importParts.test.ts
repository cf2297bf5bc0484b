import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '#service/testing/client.ts';
import { startTestService, type TestService } from '#service/testing/startTestService.ts';
import { joinPreviews, joinResults, partsOf } from './importParts.ts';

let server: TestService;
beforeAll(async () => {
  server = await startTestService();
});
afterAll(() => server.stop());

const screenshots = (letters: number) =>
  `<p>See, "this":</p>\n${`<p><img src="data:image/png;base64,${'iVBORw0KGgo'.repeat(letters / 330)}"></p>`.repeat(30)}`;
const exported = async (client: Client): Promise<string> =>
  (await client.post('/secured/resources/export')).body as string;
const rowsOf = (csv: string) =>
  csv
    .trimEnd()
    .split(/\r\n(?=;)/)
    .sort();

test('texts full of screenshots come back whole from their own export, also those with one trigger', async () => {
  const [ann, bob] = [await server.signUp('ann'), await server.signUp('bob')];
  for (const client of [ann, bob]) {
    for (const { id } of (await client.get('/secured/resources')).data) {
      await client.delete(`/secured/resources/${id}`);
    }
  }
  for (let at = 0; at < 3; at += 1) {
    await ann.post(
      '/secured/resources',
      snippet(`shot${at}`, { type: 'text', value: screenshots(5_000_000) }),
    );
  }
  for (const value of ['one', 'two']) await ann.post('/secured/resources', snippet('shot0', { value }));

  const file = await exported(ann);
  const parts = partsOf(file);
  expect(parts.length).toBeGreaterThan(1);
  const previews = [];
  const results = [];
  for (const content of parts) {
    previews.push((await bob.post('/secured/resources-import/preview', { content })).data);
  }
  for (const content of parts) {
    results.push((await bob.post('/secured/resources-import/commit', { content })).data);
  }
  expect(joinPreviews(previews)).toMatchObject({ total: 5, canImport: true, unconvertible: 0 });
  expect(joinResults(results)).toMatchObject({ imported: 5, skipped: 0, failed: 0 });
  expect(rowsOf(await exported(bob)).join() === rowsOf(file).join()).toBe(true);
}, 60_000);

test('other files, and small ones, stay in one piece', () => {
  const other = `;a,"${'x'.repeat(9_000_000)}"\n;b,y`;
  expect(partsOf(other)).toEqual([other]);
});
