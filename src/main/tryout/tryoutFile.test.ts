import { spawn } from 'node:child_process';
import {
  chmodSync,
  existsSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, describe, expect, test } from 'vitest';
import { openTryoutFile, writeTryoutFile } from './tryoutFile.ts';

const folder = mkdtempSync(join(tmpdir(), 'tryout-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('the file is the user’s alone, and old ones go', () => {
  const now = Date.now();
  const aged = (minutes: number) => {
    const path = join(folder, `tandrivel-try-it-${minutes}.txt`);
    writeFileSync(path, '');
    utimesSync(path, now / 1000, now / 1000 - minutes * 60);
    return path;
  };
  const [young, old] = [aged(59), aged(61)];
  const path = writeTryoutFile('\n\nType it', now, folder, 'darwin');
  expect(readFileSync(path).subarray(0, 4)).toEqual(Buffer.from([0xef, 0xbb, 0xbf, 0x0a]));
  expect([existsSync(young), existsSync(old)]).toEqual([true, false]);

  const target = join(folder, 'precious');
  writeFileSync(target, 'kept');
  symlinkSync(target, join(folder, `tandrivel-try-it-${now + 1}.txt`));
  expect(() => writeTryoutFile('x', now + 1, folder)).toThrow('EEXIST');
  expect(readFileSync(target, 'utf8')).toBe('kept');
});

describe.skipIf(process.platform === 'win32')('on Linux', () => {
  const openWith = (programs: Record<string, string>) => {
    const bin = mkdtempSync(join(folder, 'bin-'));
    for (const [name, script] of Object.entries(programs)) {
      writeFileSync(join(bin, name), `#!/bin/sh\n${script}\n`);
      chmodSync(join(bin, name), 0o755);
    }
    const env = { PATH: bin };
    const shellOpenPath = async () => 'not asked';
    return openTryoutFile(join(folder, 'a.txt'), {
      platform: 'linux',
      spawn,
      shellOpenPath,
      env,
      waitMs: 1000,
    });
  };

  test.each([
    ['nothing there', {}, { ok: false, via: 'none', reason: 'no-opener' }],
    ['only gio', { gio: '[ "$1" = open ]' }, { ok: true, via: 'gio' }],
    ['one that fails', { 'xdg-open': 'exit 3', gio: '' }, { ok: false, via: 'xdg-open', reason: 'exit:3' }],
    ['one that stays', { 'xdg-open': 'exec /bin/sleep 2' }, { ok: true, via: 'xdg-open', unconfirmed: true }],
  ])('%s', async (_, programs, result) => expect(await openWith(programs as never)).toEqual(result));
});

test.each([
  ['', { ok: true, via: 'shell' }],
  ['no program for it', { ok: false, via: 'shell', reason: 'no program for it' }],
])('elsewhere the shell opens it, or says %j', async (trouble, result) => {
  const options = { platform: 'win32', spawn, shellOpenPath: async () => trouble } as const;
  expect(await openTryoutFile('a.txt', options)).toEqual(result);
});
