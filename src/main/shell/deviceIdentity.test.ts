import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { describe, expect, it, onTestFinished } from 'vitest';
import { deviceName, readOrCreateDeviceId } from './deviceIdentity.ts';

describe('readOrCreateDeviceId', () => {
  it('keeps its id over restarts, and replaces one that is none', () => {
    const folder = mkdtempSync(join(tmpdir(), 'device-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const id = readOrCreateDeviceId(folder);
    expect(readOrCreateDeviceId(folder)).toBe(id);
    writeFileSync(join(folder, 'device-id.json'), '{"id":"mine"}');
    const next = readOrCreateDeviceId(folder);
    expect(next).toMatch(/^[\da-f-]{36}$/);
    expect(next).not.toBe(id);
  });

  it('answers an id also where nothing can be written', () => {
    expect(readOrCreateDeviceId('/dev/null/nowhere')).toMatch(/^[\da-f-]{36}$/);
  });
});

describe('deviceName', () => {
  it.each([
    ['office-mac.LOCAL', 'office-mac'],
    [' a\u0007b\n', 'ab'],
    ['x'.repeat(80), 'x'.repeat(64)],
  ])('of %j is %j', (host, name) => {
    expect(deviceName(() => host)).toBe(name);
  });
});
