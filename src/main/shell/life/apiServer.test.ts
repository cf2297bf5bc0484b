import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { resourceCache } from '#main/cache/resourceCache.ts';
import { openSettingsStore, type SettingsStore } from '#main/settingsStore.ts';
import { dropWindow, putWindow } from '#main/shell/windows/windowSlots.ts';
import { chooseApiServer } from './apiServer.ts';
import { startLocalService } from './localService.ts';

vi.mock('./localService.ts');

const reload = vi.fn();
const window = { isDestroyed: () => false, webContents: { reload } } as unknown as BrowserWindow;
const settings: SettingsStore = { get: () => undefined, set: () => {} };

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubEnv('ZQ_API_SERVER', '');
  putWindow('MainWindow', window);
});
afterEach(() => {
  dropWindow('MainWindow', window);
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

it('brings the dashboard back when the service has taken too long to start', async () => {
  let listens = (_address: string) => {};
  const address = new Promise<string>((resolve) => {
    listens = resolve;
  });
  vi.mocked(startLocalService).mockReturnValue({ address, stop: () => {} });
  const server = chooseApiServer(settings, '/data');
  const pagesMayLoad = vi.fn();
  void server.start().then(pagesMayLoad);

  await vi.advanceTimersByTimeAsync(9900);
  expect(pagesMayLoad).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(200);
  expect(pagesMayLoad).toHaveBeenCalled();
  expect(reload).not.toHaveBeenCalled();

  listens('http://127.0.0.1:4100');
  await vi.advanceTimersByTimeAsync(0);
  expect(server.address()).toBe('http://127.0.0.1:4100');
  expect(reload).toHaveBeenCalledOnce();
});

it('remembers the server that the variable has named, until it names its own', () => {
  const stored = new Map<string, unknown>();
  const kept: SettingsStore = {
    get: <T>(key: string) => stored.get(key) as T,
    set: (key, value) => void stored.set(key, value),
  };
  const addressWith = (variable: string) => {
    vi.stubEnv('ZQ_API_SERVER', variable);
    return chooseApiServer(kept, '/data').address();
  };
  const company = 'https://snippets.example.org/pages-1';
  expect(['', company, '', 'own', ''].map(addressWith)).toEqual(['', company, company, '', '']);
});

it('stays with the server of its library when the settings are lost', () => {
  const userData = mkdtempSync(join(tmpdir(), 'settings-'));
  const company = 'https://snippets.example.org/pages-1';
  resourceCache.init(userData, 7);
  resourceCache.noteServer(company);
  // Also after a sign-out.
  resourceCache.clear();
  resourceCache.close();
  const start = (variable: string) => {
    vi.stubEnv('ZQ_API_SERVER', variable);
    return chooseApiServer(openSettingsStore(userData), userData).named;
  };
  expect(start('')).toBe(company);
  // Who leads it elsewhere on purpose is not led back.
  expect([start('own'), start('')]).toEqual(['', '']);
  rmSync(userData, { recursive: true });
});

it.each([42, {}, ['http://a'], 'example.org', 'file:///etc'])('a setting %j names no server', (value) => {
  const odd: SettingsStore = { get: <T>() => value as T, set: () => {} };
  expect(chooseApiServer(odd, '/data').address()).toBe('');
});
