import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Client, snippet } from '../testing/client.ts';
import { startTestService, type TestService } from '../testing/startTestService.ts';

let service: TestService;
let ann: Client;

beforeAll(async () => {
  service = await startTestService();
  ann = await service.signUp('ann');
});
afterAll(() => service.stop());

const newFolder = async (name: string) =>
  (await ann.post('/secured/resource-folders', { name })).data.id as number;
const names = async (query = '') =>
  (await ann.get(`/secured/resource-folders${query}`)).data.map(({ name }: { name: string }) => name);

test('names are unique whatever their case, also for a folder that comes back from the trash', async () => {
  const id = await newFolder('Büro');
  expect((await ann.post('/secured/resource-folders', { name: 'BÜRO' })).status).toBe(409);
  await ann.delete(`/secured/resource-folders/${id}`);
  const again = await newFolder('büro');
  expect(await names('?destroy_time=true')).toEqual(['Büro']);
  expect((await ann.post(`/secured/resource-folders-restore/${id}`)).status).toBe(409);
  expect((await ann.delete(`/secured/delete-multiple-resource-folders?resourceIds=${again}`)).status).toBe(
    400,
  );
  expect((await ann.delete('/secured/delete-multiple-resource-folders?clearAll=true')).data).toEqual({
    deleted: 1,
  });
  expect(await names()).toEqual(['büro']);
});

test('moving snippets changes their folder and nothing else, and every copy hears of it', async () => {
  const [one, two] = [await newFolder('One'), await newFolder('Two')];
  const inOne = (await ann.post('/secured/resources', snippet('a', { resource_folders_ids: [one] }))).data;
  const loose = (await ann.post('/secured/resources', snippet('b'))).data;
  const { serverTime } = (await ann.get('/secured/resources/sync')).data;

  const outdated = [inOne, loose].map((row) => ({ ...row, value: 'old text', name: 'Old name' }));
  const moved = (await ann.put(`/secured/bulk-resources-to-folder/${two}`, outdated)).data;
  const expected = [inOne, loose].map((row) => ({ ...row, resource_folders_ids: [two], folder_name: 'Two' }));
  expect(moved).toEqual(expected);
  expect((await ann.get(`/secured/resources/sync?since=${serverTime}`)).data.updated).toEqual(expected);

  await ann.put(`/secured/bulk-resources-to-folder/${two}`, [loose]);
  expect((await ann.get(`/secured/resources?folderId=${two}`)).data).toHaveLength(1);

  await ann.delete(`/secured/resource-folders/${two}`);
  expect((await ann.get(`/secured/resources/${loose.id}`)).data).toEqual(loose);
});

test('a folder comes back from the trash with its snippets, changed meanwhile or not', async () => {
  const folder = await newFolder('Holidays');
  const save = (key: string) =>
    ann.post('/secured/resources', snippet(key, { resource_folders_ids: [folder] }));
  const [beach, hills] = [(await save('beach')).data, (await save('hills')).data];
  await ann.delete(`/secured/resource-folders/${folder}`);
  const seen = (await ann.get(`/secured/resources/${beach.id}`)).data;
  expect([seen.resource_folders_ids, seen.folder_name]).toEqual([null, null]);
  await ann.put(`/secured/resources/${beach.id}`, { ...seen, name: 'Sea' });

  const { serverTime } = (await ann.get('/secured/resources/sync')).data;
  await ann.post(`/secured/resource-folders-restore/${folder}`);
  const { updated } = (await ann.get(`/secured/resources/sync?since=${serverTime}`)).data;
  expect(updated).toMatchObject([
    { id: beach.id, name: 'Sea', resource_folders_ids: [folder], folder_name: 'Holidays' },
    { id: hills.id, resource_folders_ids: [folder] },
  ]);

  const deleteForGood = async () =>
    (await ann.delete(`/secured/resource-folders/${folder}?force=true`)).status;
  // Another computer has just restored it.
  expect(await deleteForGood()).toBe(400);
  await ann.delete(`/secured/resource-folders/${folder}`);
  expect(await deleteForGood()).toBe(200);
  expect((await ann.get(`/secured/resources/${hills.id}`)).data.resource_folders_ids).toBeNull();
});

test('a deleted snippet comes back into its folder, unless that is full by then', async () => {
  const folder = await newFolder('Three');
  const bodies = Array.from({ length: 201 }, (_, index) =>
    snippet(`t${index}`, { resource_folders_ids: index ? null : [folder] }),
  );
  const rows: { id: number }[] = [];
  for (const body of bodies) rows.push((await ann.post('/secured/resources', body)).data);
  const [deleted, ...others] = rows;
  const move = (snippets: typeof rows) => ann.put(`/secured/bulk-resources-to-folder/${folder}`, snippets);
  const restore = async () =>
    (await ann.post(`/secured/resources-restore/${deleted!.id}`)).data.resource_folders_ids;

  await ann.delete(`/secured/resources/${deleted!.id}`);
  // A window that doesn't know of the deletion sends it along.
  expect((await move([deleted!, others[0]!])).data).toHaveLength(1);
  expect(await restore()).toEqual([folder]);

  await ann.delete(`/secured/resources/${deleted!.id}`);
  expect((await move(rows)).status).toBe(200);
  expect(await restore()).toBeNull();
  // What comes after them is not even looked at.
  expect((await move([...rows, { id: 1_000_000 }])).status).toBe(403);
});
