import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openSettingsStore } from '#main/settingsStore.ts';
import { noteServerOfData, takeUpDataOf } from './dataOfServer.ts';

const COMPANY = 'https://snippets.example.org/pages-1';

let userData: string;
let sessionData: string;
beforeEach(() => {
  userData = mkdtempSync(join(tmpdir(), 'servers-'));
  sessionData = join(userData, 'browser');
  mkdirSync(sessionData);
});
afterEach(() => rmSync(userData, { recursive: true }));

const start = (server: string) => {
  const settings = openSettingsStore(userData);
  takeUpDataOf(server, { userData, sessionData, settings });
  return settings;
};
/** As a session leaves it behind. Both servers call their first account "1". */
const work = (settings: ReturnType<typeof start>, words: string) => {
  for (const name of [
    'resources.sqlite',
    'resources.sqlite-wal',
    'kept-snippets.json',
    'phrase-miner-1.json',
  ])
    writeFileSync(join(userData, name), words);
  mkdirSync(join(sessionData, 'Local Storage'), { recursive: true });
  writeFileSync(join(sessionData, 'Local Storage', 'tokens'), words);
  settings.set('lastArming', { userId: '1', words });
  settings.set('1', { sig: words });
};
const found = (settings: ReturnType<typeof start>) => {
  const read = (path: string) => (existsSync(path) ? readFileSync(path, 'utf8') : null);
  return [
    read(join(userData, 'resources.sqlite')),
    read(join(userData, 'kept-snippets.json')),
    read(join(sessionData, 'Local Storage', 'tokens')),
    settings.get<{ words: string }>('lastArming')?.words ?? null,
    settings.get<{ sig: string }>('1')?.sig ?? null,
  ];
};

test('each server finds what this computer holds of it, and nothing of another one', () => {
  work(start(''), 'private');
  writeFileSync(join(userData, 'device-id.json'), '{}');
  const atCompany = start(COMPANY);
  expect(found(atCompany)).toEqual(Array(5).fill(null));
  work(atCompany, 'shared');
  // Its secret has changed.
  expect(found(start('https://snippets.example.org/pages-2'))).toEqual(Array(5).fill('shared'));
  expect(found(start(''))).toEqual(Array(5).fill('private'));
  expect(found(start(COMPANY))).toEqual(Array(5).fill('shared'));
  expect(readdirSync(userData)).toContain('device-id.json');
});

test('what an older version has left belongs to the server that it used', () => {
  const settings = openSettingsStore(userData);
  work(settings, 'shared');
  noteServerOfData(settings, COMPANY);
  expect(found(start(''))).toEqual(Array(5).fill(null));
  expect(found(start(COMPANY))).toEqual(Array(5).fill('shared'));
});
