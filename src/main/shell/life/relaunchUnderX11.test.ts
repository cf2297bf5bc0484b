import { describe, expect, it, vi } from 'vitest';

vi.mock('electron', () => ({ app: {} }));

import { belongsUnderX11 } from './relaunchUnderX11.ts';

const session = {
  platform: 'linux',
  env: { XDG_SESSION_TYPE: 'wayland', DISPLAY: ':1.0' } as Record<string, string>,
  argv: ['program'],
  exists: (path: string) => path === '/tmp/.X11-unix/X1',
};

describe('belongsUnderX11', () => {
  it.each([
    ['a Wayland session with an X server', {}, true],
    ['an X11 session', { env: { XDG_SESSION_TYPE: 'x11', DISPLAY: ':1' } }, false],
    ['a dead X server', { exists: () => false }, false],
    ['no X server', { env: { WAYLAND_DISPLAY: 'wayland-0' } }, false],
    ['a start that has chosen', { argv: ['program', '--ozone-platform-hint=auto'] }, false],
    ['Windows', { platform: 'win32' }, false],
  ])('%s: %s', (_what, change, expected) => {
    expect(belongsUnderX11({ ...session, ...change })).toBe(expected);
  });
});
