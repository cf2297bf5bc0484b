import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { keepSession } from './keepSession.ts';

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock('node:fs', async (original) => {
  const fs = await original<typeof import('node:fs')>();
  return {
    ...fs,
    writeFileSync: (...args: Parameters<typeof fs.writeFileSync>) => {
      if (disk.isFull) throw Object.assign(new Error('no space left on device'), { code: 'ENOSPC' });
      fs.writeFileSync(...args);
    },
  };
});

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'session-'));
});
afterEach(() => {
  disk.isFull = false;
  rmSync(folder, { recursive: true });
});

test('the pages’ storage outlives starts on a full disk, whatever the browser makes in its place', () => {
  const storage = join(folder, 'Local Storage');
  mkdirSync(storage);
  writeFileSync(join(storage, 'tokens'), 'signed in');
  expect(keepSession(folder)).toBe(false);
  expect(readdirSync(folder)).toEqual(['Local Storage']);
  disk.isFull = true;
  for (let start = 0; start < 2; start += 1) {
    expect(keepSession(folder)).toBe(true);
    expect(readdirSync(folder)).not.toContain('Local Storage');
  }
  mkdirSync(storage);
  disk.isFull = false;
  expect(keepSession(folder)).toBe(false);
  expect(readdirSync(folder)).toEqual(['Local Storage']);
  expect(readFileSync(join(storage, 'tokens'), 'utf8')).toBe('signed in');
});
