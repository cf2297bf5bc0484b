import type { MenuItemConstructorOptions } from 'electron';
import { describe, expect, it, vi } from 'vitest';
import { buildDarwinTemplate, buildDefaultTemplate, type MenuParts } from './menuTemplates.ts';

const parts = (signedIn: boolean): MenuParts => ({
  text: (key) => key,
  signedIn,
  openNotices: vi.fn(),
  openHome: vi.fn(),
  toggleFullScreen: vi.fn(),
  showAbout: vi.fn(),
  closeWindow: vi.fn(),
  quit: vi.fn(),
});

const itemsOf = (menu: MenuItemConstructorOptions[], label: string) =>
  menu.find((one) => one.label === label)?.submenu as MenuItemConstructorOptions[];

describe.each([
  ['macOS', buildDarwinTemplate, 'menuView', 'menuAppName', 'menuQuit'],
  ['Windows and Linux', buildDefaultTemplate, '&menuView', '&menuFile', '&menuQuit'],
])('the menu of %s', (_system, build, view, first, quitLabel) => {
  it('offers the notices to signed-in users only', () => {
    expect(itemsOf(build(parts(false)), view).map(({ label }) => label)).toEqual(['menuToggleFullScreen']);
    expect(itemsOf(build(parts(true)), view).map(({ label }) => label)).toEqual([
      'menuNotices',
      'menuToggleFullScreen',
    ]);
  });

  it('quits through the program, so that windows close for good', () => {
    const held = parts(true);
    const quit = itemsOf(build(held), first).find(({ label }) => label === quitLabel);
    quit?.click?.({} as never, undefined, {} as never);
    expect(held.quit).toHaveBeenCalled();
    expect(quit?.role).toBeUndefined();
  });
});
