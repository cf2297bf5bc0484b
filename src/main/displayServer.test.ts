import { expect, it } from 'vitest';
import { displayServer } from './displayServer.ts';

it.each([
  ['linux', { XDG_SESSION_TYPE: 'Wayland', DISPLAY: ':0' }, 'wayland-xwayland'],
  ['linux', { WAYLAND_DISPLAY: 'wayland-0', DISPLAY: ' ' }, 'wayland'],
  ['linux', { XDG_SESSION_TYPE: 'x11', WAYLAND_DISPLAY: 'wayland-0' }, 'x11'],
  ['linux', {}, 'x11'],
  ['win32', { WAYLAND_DISPLAY: 'wayland-0' }, ''],
])('on %s with %j the display server is %j', (platform, env, name) => {
  expect(displayServer(platform, env)).toBe(name);
});
