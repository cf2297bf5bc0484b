import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { openSettingsStore } from './settingsStore.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'settings-'));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

describe('openSettingsStore', () => {
  it('keeps values over a restart, whatever their key', () => {
    const store = openSettingsStore(folder);
    const keys = ['closeButtonQuits', 'resultHistory.retention', 'constructor', '__proto__', '42'];
    expect(keys.map((key) => store.get(key))).toEqual(keys.map(() => undefined));
    for (const key of keys) store.set(key, { of: key });
    const again = openSettingsStore(folder);
    expect(keys.map((key) => again.get(key))).toEqual(keys.map((key) => ({ of: key })));
  });

  it.each(['{"half":', '[1]', 'null', ''])('sets a damaged file aside: %j', (text) => {
    writeFileSync(join(folder, 'config.json'), text);
    const store = openSettingsStore(folder);
    expect(store.get('half')).toBeUndefined();
    const [backup] = readdirSync(folder).filter((name) => /^config\.corrupt\.\d+\.json$/.test(name));
    expect(readFileSync(join(folder, backup ?? ''), 'utf8')).toBe(text);
    store.set('a', 1);
    expect(openSettingsStore(folder).get('a')).toBe(1);
  });

  it('takes what the computer has chosen from a copy when the file is damaged or gone', () => {
    vi.useFakeTimers();
    const store = openSettingsStore(folder);
    store.set('apiServer', 'https://snippets.example.org');
    store.set('7', { sig: 'Regards' });
    store.set('lastArming', { userId: '7' });
    vi.advanceTimersByTime(10_000);
    vi.useRealTimers();
    const file = join(folder, 'config.json');
    for (const spoil of [() => writeFileSync(file, '\0\0\0'), () => rmSync(file)]) {
      spoil();
      const again = openSettingsStore(folder);
      expect(again.get('apiServer')).toBe('https://snippets.example.org');
      // Snippets go on without the server, too.
      expect([again.get('lastArming'), again.get('7')]).toEqual([{ userId: '7' }, undefined]);
      expect(readFileSync(file, 'utf8')).toContain('apiServer');
    }
    store.set('lastArming', null);
    rmSync(file);
    expect(openSettingsStore(folder).get('lastArming')).toBeNull();
  });

  it('goes on in memory when nothing can be written', () => {
    const store = openSettingsStore(join(folder, 'config.json', 'a file stands here'));
    writeFileSync(join(folder, 'config.json'), '{}');
    store.set('a', 1);
    expect(store.get('a')).toBe(1);
  });
});
