import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Sqlite from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openSettingsStore } from '#main/settingsStore.ts';
import type { Id } from '#shared/records.ts';
import { resultRequests } from './resultRequests.ts';

let folder: string;
let user: Id | null;
let results: ReturnType<typeof resultRequests>;

const start = () => {
  results = resultRequests({
    userDataFolder: folder,
    settings: openSettingsStore(folder),
    userId: () => user,
  });
  return results.handlers;
};
const entry = (outputText: string, more: object = {}) => ({ featureType: 'ai_command', outputText, ...more });
const texts = () => results.handlers.listResultHistoryEntries({}).data.map(({ outputText }) => outputText);

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'results-'));
  user = 1;
  start().initResultHistoryForUser({ userId: 1 });
});
afterEach(() => {
  vi.useRealTimers();
  results.stop();
  rmSync(folder, { recursive: true });
});

test('nothing is kept until the user wants it, and "off" takes everything away', () => {
  const { handlers } = results;
  expect(handlers.storeResultHistoryEntry(entry('a'))).toMatchObject({
    ok: true,
    retention: 'off',
    data: null,
  });
  handlers.writeResultHistoryRetention({ retention: '7d' });
  expect(handlers.storeResultHistoryEntry(entry('x'.repeat(25_000), { credits: 'many' })).data).toMatchObject(
    {
      outputText: 'x'.repeat(20_000),
      credits: null,
      status: 'completed',
    },
  );
  handlers.storeResultHistoryEntry(entry('very private'));
  expect(handlers.writeResultHistoryRetention({ retention: '1y' })).toEqual({ ok: true, retention: 'off' });
  expect(texts()).toEqual([]);
  expect(readFileSync(join(folder, 'result-history-1.sqlite'), 'latin1')).not.toContain('very private');
});

test('results go when their time is over, saved ones stay', () => {
  vi.useFakeTimers({ now: new Date('2030-01-01T00:00:00Z'), toFake: ['Date'] });
  const { handlers } = results;
  handlers.writeResultHistoryRetention({ retention: '24h' });
  const { id } = handlers.storeResultHistoryEntry(entry('saved', { commandName: 'Greeting' })).data!;
  handlers.storeResultHistoryEntry(entry('passing'));
  handlers.storeResultHistoryEntry(entry('late', { createdAt: '2029-12-30T00:00:00.000Z' }));
  expect(texts().sort()).toEqual(['passing', 'saved']);
  expect(handlers.markResultHistoryEntrySaved({ id, resourceId: '7' }).data).toMatchObject({
    savedResourceId: 7,
    expiresAt: null,
  });
  vi.setSystemTime(new Date('2030-01-02T00:00:01Z'));
  expect(texts()).toEqual(['saved']);
  expect(handlers.listSavedResultHistoryEntries({ query: ' GREET' }).data).toHaveLength(1);
  expect(handlers.listSavedResultHistoryEntries({ query: 'nothing' }).data).toEqual([]);
  expect(handlers.removeResultHistoryEntry({ id: 99 })).toEqual({ ok: true, removed: 0 });
});

test('an expired result is gone from the computer once its user is back, looked for or not', () => {
  vi.useFakeTimers({ now: new Date('2030-01-01T00:00:00Z'), toFake: ['Date'] });
  const { handlers } = results;
  handlers.writeResultHistoryRetention({ retention: '24h' });
  handlers.storeResultHistoryEntry(entry('very private'));
  results.stop();
  const file = () => readFileSync(join(folder, 'result-history-1.sqlite'), 'latin1');
  expect(file()).toContain('very private');
  vi.setSystemTime(new Date('2030-01-03T00:00:00Z'));
  start();
  results.signedIn(1);
  expect(file()).not.toContain('very private');
});

test('each user sees only the own results, also after a change of account', () => {
  const { handlers } = results;
  handlers.writeResultHistoryRetention({ retention: 'forever' });
  handlers.storeResultHistoryEntry(entry("Ann's"));
  user = 2;
  handlers.initResultHistoryForUser({ userId: 2 });
  handlers.storeResultHistoryEntry(entry("Bob's"));
  expect(texts()).toEqual(["Bob's"]);
  // Ann's page has opened her file once and doesn't ask again.
  user = 1;
  expect(texts()).toEqual(["Ann's"]);
  expect(() => handlers.initResultHistoryForUser({ userId: '../1' })).toThrow('requires a user id');
});

test('signing out removes the results of earlier runs too', () => {
  results.handlers.writeResultHistoryRetention({ retention: 'forever' });
  results.handlers.storeResultHistoryEntry(entry('old'));
  results.stop();
  start().clearStoredResultHistory();
  expect(texts()).toEqual([]);
});

test('files of earlier versions get the missing columns', () => {
  const old = new Sqlite(join(folder, 'result-history-3.sqlite'));
  old.exec(`CREATE TABLE results (id INTEGER PRIMARY KEY, usage_id, feature_type, command_name, command_source, model,
    input_text, output_text, credits, status, created_at TEXT NOT NULL, expires_at);
    INSERT INTO results (output_text, created_at) VALUES ('kept', '2020-01-01T00:00:00.000Z')`);
  old.close();
  user = 3;
  results.handlers.initResultHistoryForUser({ userId: 3 });
  expect(texts()).toEqual(['kept']);
});

test('a broken file gives way to a new one', () => {
  writeFileSync(join(folder, 'result-history-4.sqlite'), 'no database, '.repeat(500));
  user = 4;
  const { handlers } = results;
  handlers.initResultHistoryForUser({ userId: 4 });
  handlers.writeResultHistoryRetention({ retention: 'forever' });
  handlers.storeResultHistoryEntry(entry('new'));
  expect(texts()).toEqual(['new']);
});
