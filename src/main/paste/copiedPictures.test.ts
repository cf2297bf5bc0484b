import { mkdir, mkdtemp, rm, symlink, writeFile } from 'node:fs/promises';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { readCopiedPicture } from './copiedPictures.ts';

let copied: string;
let own: string;

beforeAll(async () => {
  copied = await mkdtemp(join(tmpdir(), 'copied-'));
  own = await mkdtemp(join(homedir(), '.copied-'));
  await mkdir(join(copied, 'a b'));
  for (const folder of [copied, own]) await writeFile(join(folder, 'chart.png'), '\x89PNG\r\n...', 'latin1');
  await writeFile(join(copied, 'a b', 'photo.jpg'), '\xff\xd8\xff...', 'latin1');
  await writeFile(join(copied, 'notes.png'), 'my notes');
  await symlink(join(own, 'chart.png'), join(copied, 'link.png'));
});
afterAll(() => Promise.all([copied, own].map((folder) => rm(folder, { recursive: true }))));

test('only a picture among the temporary files is read', async () => {
  const read = (...path: string[]) => readCopiedPicture(pathToFileURL(join(...path)).href);
  expect(await read(copied, 'chart.png')).toBe('data:image/png;base64,iVBORw0KLi4u');
  expect(await read(copied, 'a b', 'photo.jpg')).toMatch(/^data:image\/jpeg;base64,/);
  for (const refused of ['notes.png', 'gone.png', 'link.png', '..'])
    expect(await read(copied, refused)).toBeNull();
  expect(await read(own, 'chart.png')).toBeNull();
  for (const address of ['file://server/share/a.png', 'https://example.org/a.png', 'a.png'])
    expect(await readCopiedPicture(address)).toBeNull();
});
