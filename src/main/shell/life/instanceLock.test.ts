import { afterEach, expect, test, vi } from 'vitest';

const { requestSingleInstanceLock } = vi.hoisted(() => ({ requestSingleInstanceLock: vi.fn() }));
vi.mock('electron', () => ({ app: { requestSingleInstanceLock } }));

import { takeInstanceLock } from './instanceLock.ts';

afterEach(() => vi.unstubAllEnvs());

test('an updated program waits until the old version is gone; any other start gives way', () => {
  requestSingleInstanceLock.mockReturnValueOnce(false).mockReturnValueOnce(true);
  expect(takeInstanceLock()).toBe(false);
  requestSingleInstanceLock.mockReset().mockReturnValueOnce(false).mockReturnValueOnce(true);
  vi.stubEnv('APPIMAGE_SILENT_INSTALL', 'true');
  expect(takeInstanceLock()).toBe(true);
  expect(process.env.APPIMAGE_SILENT_INSTALL).toBeUndefined();
});
