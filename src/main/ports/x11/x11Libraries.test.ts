import { afterAll, beforeEach, expect, test } from 'vitest';
import { addLogSink } from '../../log.ts';
import { BUNDLED_X11_LIBS, x11LibraryLoader } from './x11Libraries.ts';

const lines: string[] = [];
afterAll(addLogSink((level, line) => lines.push(`${level} ${line}`)));
beforeEach(() => {
  lines.length = 0;
});

const run = (missing: string[], { platform = 'linux' as NodeJS.Platform, bundled = true } = {}) => {
  const loaded: string[] = [];
  const ensure = x11LibraryLoader({
    platform,
    resourcesPath: '/res',
    loader: () => (path) => {
      const fromBundle = path.startsWith('/res/');
      if (fromBundle ? !bundled : missing.includes(path)) throw new Error(`${path}: not found`);
      loaded.push(path);
    },
  });
  ensure();
  ensure();
  return loaded;
};

test('a complete host loads every library once, in order, without a word', () => {
  expect(run([])).toEqual([...BUNDLED_X11_LIBS]);
  expect(lines).toEqual([]);
});

test('a missing library comes from the bundled copies, and the rest goes on when that fails too', () => {
  expect(run(['libXt.so.6'])).toContain('/res/linux-x11-libs/libXt.so.6');
  expect(lines).toEqual(['info [linuxNativeLibs] host is missing libXt.so.6 — preloaded the bundled copy']);
  lines.length = 0;
  expect(run(['libXt.so.6'], { bundled: false })).toHaveLength(BUNDLED_X11_LIBS.length - 1);
  expect(lines).toEqual([
    'warn [linuxNativeLibs] could not preload libXt.so.6: /res/linux-x11-libs/libXt.so.6: not found',
  ]);
});

test('other systems load nothing', () => {
  expect(run([], { platform: 'win32' })).toEqual([]);
});
