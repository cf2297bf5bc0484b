import { expect, test, vi } from 'vitest';
import { secureInputAppLabel } from './secureInputAppLabel.ts';
import { maskEventProperties, maskHomeFolders } from './telemetryPrivacy.ts';

const home = vi.hoisted(() => ({ folder: '/srv/people/eva' }));
vi.mock('node:os', () => ({ homedir: () => home.folder }));

test.each([
  ['C:\\Users\\ana\\AppData', 'C:\\Users\\~\\AppData'],
  ['d:\\\\USERS\\\\ana b\\\\x.node not found', 'd:\\\\USERS\\\\~\\\\x.node not found'],
  ['/home/ana/x and "/Users/bob"', '/home/~/x and "/Users/~"'],
  ['/SRV/people/Eva/lib.so', '~/lib.so'],
  ['/opt/lib.so', '/opt/lib.so'],
])('%j leaves the machine as %j', (text, masked) => {
  expect(maskHomeFolders(text)).toBe(masked);
});

test('a home folder as short as a root is not replaced everywhere', () => {
  home.folder = '/x';
  expect(maskHomeFolders('/x/xterm')).toBe('/x/xterm');
});

test('only texts are masked', () => {
  expect(maskEventProperties({ path: '/home/ana', count: 3 })).toEqual({ path: '/home/~', count: 3 });
  expect(maskEventProperties()).toEqual({});
});

test('only well-known applications are named', () => {
  expect(['iTerm2', 'My Diary', ''].map(secureInputAppLabel)).toEqual(['iTerm2', 'other', null]);
});
