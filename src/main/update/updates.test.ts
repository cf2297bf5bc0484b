import { createHash } from 'node:crypto';
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { configureRequestUrl, type DownloadOptions, HttpExecutor } from 'builder-util-runtime';
import type { NsisUpdater } from 'electron-updater';
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { isSafeFeed, type OpenUpdater, updaterWith } from '#main/ports/updater.ts';
import { isTransientNetworkError } from './networkTrouble.ts';
import { updateMarkerIn } from './updateMarker.ts';
import { createUpdates } from './updates.ts';

const folder = mkdtempSync(join(tmpdir(), 'updates-'));
const marker = join(folder, '.zq-autoupdate-marker');
afterAll(() => rmSync(folder, { recursive: true }));

const notify = vi.fn();
const reportError = vi.fn();
const markQuittingForUpdate = vi.fn();
beforeEach(() => vi.clearAllMocks());

const updatesWith = (openUpdater: OpenUpdater, platform: NodeJS.Platform = 'linux') =>
  createUpdates({
    openUpdater,
    notify,
    reportError,
    markQuittingForUpdate,
    isSignedIn: () => true,
    isQuitting: () => false,
    marker: updateMarkerIn(folder),
    platform,
  });

const offered = { version: '2.0.0' };

describe('with the real library and a feed of our own', () => {
  const feed = { version: '2.0.0', damaged: false, signed: true };
  const setup = Buffer.from('the setup of the new version');
  const quit = vi.fn();
  const server = createServer(({ url }, response) => {
    if (!url?.startsWith('/latest')) return void response.end(feed.damaged ? 'cut o' : setup);
    const sha512 = createHash('sha512').update(setup).digest('base64');
    response.end(
      `version: ${feed.version}\nfiles:\n  - url: Setup.exe\n    sha512: ${sha512}\n    size: ${setup.length}\npath: Setup.exe\nsha512: ${sha512}\n`,
    );
  });
  let library: NsisUpdater;

  beforeAll(async () => {
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    const { port } = server.address() as AddressInfo;
    const appUpdateConfigPath = join(folder, 'app-update.yml');
    writeFileSync(
      appUpdateConfigPath,
      `provider: generic\nurl: http://127.0.0.1:${port}\npublisherName: [Us]\nupdaterCacheDirName: updates\n`,
    );
    // The library looks for the shell when it is loaded, though nothing here needs it.
    vi.stubEnv('ELECTRON_OVERRIDE_DIST_PATH', folder);
    const { NsisUpdater: Library } = (await import('electron-updater')).default;
    library = new Library(null, {
      version: '1.0.0',
      name: 'test',
      isPackaged: true,
      appUpdateConfigPath,
      userDataPath: folder,
      baseCachePath: folder,
      whenReady: async () => {},
      relaunch() {},
      quit,
      onQuit() {},
    });
    class NodeExecutor extends HttpExecutor<ReturnType<typeof request>> {
      createRequest = (options: object, answered: (response: never) => void) =>
        request(options, answered as never);
      /** As the shell's own one does. */
      download = (url: URL, destination: string, options: DownloadOptions) =>
        options.cancellationToken.createPromise<string>((resolve, reject, onCancel) => {
          const asked = { headers: options.headers ?? undefined };
          configureRequestUrl(url, asked);
          const callback = (error: Error | null) => (error ? reject(error) : resolve(destination));
          this.doDownload(asked, { destination, options, onCancel, callback, responseHandler: null }, 0);
        });
    }
    Object.assign(library, { httpExecutor: new NodeExecutor() });
    library.verifyUpdateCodeSignature = async () => (feed.signed ? null : 'signed by nobody');
  });
  afterAll(() => {
    vi.unstubAllEnvs();
    server.closeAllConnections();
    server.close();
  });

  test.each([
    ['an equal version', { version: '1.0.0' }, null],
    ['an older version', { version: '0.9.0' }, null],
    ['a damaged package', { damaged: true }, 'sha512 checksum mismatch'],
    ['a package that is not signed', { signed: false }, 'not signed by the application owner'],
    ['a newer version', {}, 'offered'],
  ])('%s', async (_, change, outcome) => {
    Object.assign(feed, { version: '2.0.0', damaged: false, signed: true }, change);
    library.removeAllListeners();
    const updates = updatesWith(async (listeners) => updaterWith(library, listeners));
    vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval'] });
    await updates.start();
    await vi.advanceTimersByTimeAsync(300_000);
    expect(notify).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(300_000);
    vi.useRealTimers();
    const done = outcome === 'offered' ? notify : reportError;
    if (outcome) await vi.waitFor(() => expect(done).toHaveBeenCalled(), 5000);
    else await new Promise((resolve) => setTimeout(resolve, 300));
    updates.stop();

    if (outcome === 'offered') {
      expect(notify).toHaveBeenCalledWith('MainWindow', 'UpdateAvailableNotice', offered);
      expect(updates.state()).toEqual({ ...offered, status: 'downloaded' });
    } else {
      expect(notify).not.toHaveBeenCalled();
      expect(await updates.install()).toBe(false);
      if (outcome) expect(reportError.mock.calls[0]![0].error).toContain(outcome);
      else expect(reportError).not.toHaveBeenCalled();
    }
    expect(quit).not.toHaveBeenCalled();
  });
});

describe('installing', () => {
  const script = async (install: () => void) => {
    let fail = (_error: unknown) => {};
    const updates = updatesWith(async ({ downloaded, failed }) => {
      fail = failed;
      downloaded(offered);
      return { check: async () => {}, install };
    });
    await updates.start();
    updates.stop();
    return { ...updates, fail: (error: unknown) => fail(error) };
  };

  test('begins once, however often it is asked for', async () => {
    const install = vi.fn();
    const updates = await script(install);
    expect(install).not.toHaveBeenCalled();
    expect([await updates.install(), await updates.install()]).toEqual([true, true]);
    expect(install).toHaveBeenCalledTimes(1);
    expect(markQuittingForUpdate.mock.calls).toEqual([[true]]);
    expect(existsSync(marker)).toBe(true);
  });

  test('that can’t begin, or fails later, leaves a program that works and may try again', async () => {
    const install = vi.fn(() => {
      throw new Error('no rights');
    });
    const updates = await script(install);
    expect(await updates.install()).toBe(false);
    expect(markQuittingForUpdate).toHaveBeenLastCalledWith(false);
    expect(existsSync(marker)).toBe(false);

    install.mockImplementation(() => undefined as never);
    notify.mockClear();
    expect(await updates.install()).toBe(true);
    // Whoever hears of it now takes the installation for a failed one.
    updates.offer();
    expect(notify).not.toHaveBeenCalled();
    updates.fail(new Error('the disk is full'));
    expect(notify).toHaveBeenCalledWith('MainWindow', 'UpdateAvailableNotice', offered);
    expect(markQuittingForUpdate).toHaveBeenLastCalledWith(false);
    expect(await updates.install()).toBe(true);
    expect(install).toHaveBeenCalledTimes(3);
  });
});

test.each([
  [new Error('net::ERR_NAME_NOT_RESOLVED'), true],
  [Object.assign(new Error('x'), { code: 'ERR_TIMED_OUT' }), true],
  ['jwt:expired', true],
  [new Error('sha512 checksum mismatch'), false],
  [undefined, false],
])('%s passes by itself: %s', (error, passes) => expect(isTransientNetworkError(error)).toBe(passes));

test.each([
  ['provider: generic\nurl: https://x.example\n', 'linux', true],
  ['provider: generic\nurl: http://x.example\n', 'linux', false],
  ['provider: github\n', 'win32', false],
  ['provider: github\npublisherName:\n  - Us\n', 'win32', true],
] as const)('the feed %j on %s is safe: %s', (feed, platform, safe) =>
  expect(isSafeFeed(feed, platform)).toBe(safe),
);
