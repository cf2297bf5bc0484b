import { beforeEach, describe, expect, it, vi } from 'vitest';

const openExternal = vi.hoisted(() => vi.fn(async () => {}));
vi.mock('electron', () => ({ shell: { openExternal } }));

import { guardNavigation } from './guardNavigation.ts';
import { isOwnPage, pageAddress } from './ownPages.ts';

describe('guardNavigation', () => {
  const listeners = new Map<string, (event: object, url: string) => void>();
  let openWindow: (details: { url: string }) => { action: string };
  guardNavigation({
    on: (name: string, listener: never) => listeners.set(name, listener),
    setWindowOpenHandler: (handler: never) => {
      openWindow = handler;
    },
  } as never);
  beforeEach(() => openExternal.mockClear());

  it.each([
    ['https://example.com/help', true],
    ['mailto:help@example.com', true],
    ['file:///etc/passwd', false],
    ['smb://server/share', false],
    ['not an address', false],
  ])('%s never opens inside; outside: %s', (url, outside) => {
    const event = { preventDefault: vi.fn() };
    listeners.get('will-navigate')?.(event, url);
    expect(event.preventDefault).toHaveBeenCalled();
    expect(openWindow({ url })).toEqual({ action: 'deny' });
    expect(openExternal.mock.calls).toEqual(outside ? [[url], [url]] : []);
  });

  it("lets the program's own pages load", () => {
    const event = { preventDefault: vi.fn() };
    listeners.get('will-navigate')?.(event, `${pageAddress('dashboard')}#/snippets`);
    expect(event.preventDefault).not.toHaveBeenCalled();
  });
});

describe('isOwnPage', () => {
  it.each([
    ['file:///opt/program/pages/dashboard/index.html?x#/a', true],
    ['file:///opt/program/pages/../secret.html', false],
    ['file:///opt/program/pages2/index.html', false],
    ['http://host/opt/program/pages/index.html', false],
    ['about:blank', false],
    ['', false],
  ])('%s: %s', (address, own) => {
    expect(isOwnPage(address, 'file:///opt/program/pages/')).toBe(own);
  });
});
