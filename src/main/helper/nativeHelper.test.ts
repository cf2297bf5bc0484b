import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { HelperHealth, MainErrorReport } from '#shared/records.ts';
import { FakeHelperProcess } from './helperProcess.fake.ts';
import { createNativeHelper } from './nativeHelper.ts';

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'helper-'));
  path = join(folder, 'tandrivel-helper');
  writeFileSync(path, '');
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

const supervise = (platform: NodeJS.Platform = 'linux') => {
  const started: FakeHelperProcess[] = [];
  const events: [string, Record<string, unknown>][] = [];
  const errors: MainErrorReport[] = [];
  const shown: HelperHealth[] = [];
  const lines: string[] = [];
  let quitting = false;
  const helper = createNativeHelper({
    platform,
    path: () => path,
    usesInputDevices: () => false,
    isQuitting: () => quitting,
    debugLine: (line) => lines.push(line),
    showHealth: (health) => shown.push(health),
    report: (event, properties) => events.push([event, properties]),
    reportError: (report) => errors.push(report),
    spawnHelper() {
      const child = new FakeHelperProcess();
      started.push(child);
      return child.asChild();
    },
  });
  return {
    helper,
    started,
    events,
    errors,
    shown,
    lines,
    latest: () => started.at(-1)!,
    quit() {
      quitting = true;
    },
    sources: () => errors.map(({ from }) => from),
  };
};

/** How long it takes until the next helper is started; null within an hour. */
const nextStart = (started: unknown[]) => {
  const before = started.length;
  for (let waited = 1000; waited <= 3_600_000; waited += 1000) {
    vi.advanceTimersByTime(1000);
    if (started.length > before) return waited;
  }
  return null;
};

describe('the line to the helper', () => {
  it('hands on whole events in their order, and nothing that is none', () => {
    const { helper, latest, lines } = supervise();
    const heard: unknown[] = [];
    helper.on('ptt-down', (fields) => heard.push(fields));
    helper.on('ptt-up', () => heard.push('up'));
    helper.on('key', () => {
      throw new Error('a listener failed');
    });
    helper.start();
    latest().prints('', '[1]', '7', 'rubbish', '{"a":1}', { eventType: 'toString' }, { eventType: 'key' });
    latest().stdout.emit('data', '{"eventType":"ptt-');
    latest().stdout.emit('data', 'down","heldMs":"x","vk":13}\r\n{"eventType":"ptt-up"}\n{"even');
    expect(heard).toEqual([{ heldMs: 0, vk: 13 }, 'up']);
    expect(lines.filter((line) => line.startsWith('[HELPER] WARN '))).toHaveLength(6);

    latest().stdout.emit('data', 'x'.repeat(70_000));
    latest().prints('', { eventType: 'ptt-up' });
    expect(heard).toHaveLength(3);
  });

  it('writes commands of clean words only', () => {
    const { helper, latest } = supervise();
    expect(helper.send('unwatch-all')).toBe(false);
    helper.start();
    expect(helper.send('watch', 'aicommand:7', 'Ctrl+K')).toBe(true);
    for (const word of ['a b', 'x\nforce-release', '', '\u0085']) {
      expect(helper.send('unwatch', word)).toBe(false);
    }
    expect(latest().stdin.read().toString()).toBe('watch aicommand:7 Ctrl+K\n');
    const unreachable = vi.fn();
    helper.on('unreachable', unreachable);
    latest().stdin.emit('error', new Error('EPIPE'));
    expect(unreachable).toHaveBeenCalledTimes(1);
  });

  it('takes events of the keyboard itself on Linux only', () => {
    const { helper, latest } = supervise('darwin');
    const heard = vi.fn();
    helper.on('key', heard);
    helper.on('ptt-up', heard);
    helper.start();
    latest().prints({ eventType: 'key', evdev: 30, down: true }, { eventType: 'ptt-up' });
    expect(heard).toHaveBeenCalledTimes(1);
  });
});

describe('a helper that fails', () => {
  it('is started again, more and more seldom, until the program gives up', () => {
    const { helper, started, latest, events, sources } = supervise();
    const gone = vi.fn();
    helper.on('gone', gone);
    helper.start();
    const delays = Array.from({ length: 7 }, () => {
      latest().ends(1);
      return nextStart(started);
    });
    expect(delays).toEqual([2000, 4000, 8000, 16_000, 32_000, 60_000, null]);
    expect(gone).toHaveBeenCalledTimes(7);
    helper.restart();
    expect(started).toHaveLength(8);
    expect(events.map(([event]) => event)).toEqual(Array(3).fill('native_helper_exited'));
    expect(sources().filter((source) => source === 'whisper-helper-exit')).toHaveLength(3);
  });

  it('counts anew after one that lasted, and tells that it is back', () => {
    const { helper, started, latest, events } = supervise();
    helper.start();
    latest().ends(1);
    nextStart(started);
    latest().prints({ eventType: 'ready' });
    expect(events.at(-1)).toMatchObject([
      'native_helper_recovered',
      { reason: 'start_failed', after_ms: 2000 },
    ]);
    vi.advanceTimersByTime(30_000);
    latest().ends(0);
    expect(nextStart(started)).toBe(2000);
    latest().ends(0);
    expect(nextStart(started)).toBe(4000);
  });

  it('waits on a Mac for the permission that it says it lacks', () => {
    const { helper, started, latest, events } = supervise('darwin');
    helper.start();
    latest().stderr.emit('data', 'permission_required\n');
    latest().ends(1);
    expect([nextStart(started), helper.permission.isNeeded(), events]).toEqual([null, true, []]);
    helper.start();
    latest().prints({ eventType: 'ready' });
    expect([helper.permission.isNeeded(), helper.isReady()]).toEqual([false, true]);
  });

  it('is not started again while the program quits', () => {
    const { helper, started, latest, events, quit } = supervise();
    helper.start();
    latest().prints({ eventType: 'ready' });
    quit();
    helper.stop();
    expect(latest().signals).toEqual(['SIGTERM']);
    vi.advanceTimersByTime(500);
    expect(latest().signals).toEqual(['SIGTERM', 'SIGKILL']);
    latest().ends(null, 'SIGKILL');
    expect(nextStart(started)).toBeNull();
    expect(events).toEqual([]);
  });

  it('is tried every 2 seconds when the system does not start it at all', () => {
    const { helper, started, latest, events, errors } = supervise();
    helper.start();
    for (let tries = 0; tries < 8; tries += 1) {
      latest().pid = undefined;
      latest().emit('error', new Error('spawn EACCES'));
      expect(nextStart(started)).toBe(2000);
    }
    expect(events[0]).toMatchObject([
      'native_helper_load_failed',
      { reason: 'spawn_error', error_message: 'spawn EACCES' },
    ]);
    expect([events, errors]).toMatchObject([{ length: 3 }, { length: 3 }]);
  });

  it('leaves the program without push-to-talk when its file is missing', () => {
    const { helper, events, started } = supervise();
    const gone = vi.fn();
    helper.on('gone', gone);
    rmSync(path);
    helper.start();
    expect(events[0]).toMatchObject(['native_helper_load_failed', { reason: 'binary_missing' }]);
    expect(gone).toHaveBeenCalledWith({ exited: false });
    expect(nextStart(started)).toBeNull();
    writeFileSync(path, '');
    helper.retry();
    expect(started).toHaveLength(1);
  });

  it('that was replaced changes nothing by its late end', () => {
    const { helper, started } = supervise();
    const heard = vi.fn();
    helper.on('ptt-up', heard);
    helper.start();
    helper.start();
    const [first, second] = started as [FakeHelperProcess, FakeHelperProcess];
    expect(first.signals).toEqual(['SIGKILL']);
    first.prints({ eventType: 'ptt-up' });
    first.ends(null, 'SIGKILL');
    expect(heard).not.toHaveBeenCalled();
    expect(helper.send('unwatch-all')).toBe(true);
    expect(second.stdin.read().toString()).toBe('unwatch-all\n');
  });
});

describe('on Windows, where the user sees how the helper is', () => {
  it('shows a refused hook until it is ready', () => {
    const { helper, latest, shown, sources } = supervise('win32');
    helper.start();
    latest().prints({ eventType: 'hook-install-failed', error: '5' }, { eventType: 'ready' });
    expect(shown).toEqual([
      { state: 'ok', errorCode: null },
      { state: 'recovering', errorCode: 5 },
      { state: 'ok', errorCode: null },
    ]);
    expect(sources()).toEqual(['whisper-helper-hook-failed']);
  });

  it('looks for a missing file every 5 seconds', () => {
    const { helper, started, shown } = supervise('win32');
    rmSync(path);
    helper.start();
    expect(shown.at(-1)?.state).toBe('missing');
    vi.advanceTimersByTime(60_000);
    writeFileSync(path, '');
    expect(nextStart(started)).toBe(5000);
  });

  it('goes on trying every 5 minutes after it gave up', () => {
    const { helper, started, latest, shown } = supervise('win32');
    helper.start();
    for (let ends = 0; ends < 6; ends += 1) {
      latest().ends(0xc0000135);
      nextStart(started);
    }
    latest().ends(1);
    expect(shown.at(-1)?.state).toBe('blocked');
    expect(nextStart(started)).toBe(300_000);
  });

  it('ends one that hangs, and never runs two when that is refused', () => {
    const { helper, started, latest, shown } = supervise('win32');
    helper.start();
    latest().unkillable = true;
    vi.advanceTimersByTime(40_000);
    expect(latest().signals).toHaveLength(3);
    expect(shown.at(-1)?.state).toBe('blocked');
    helper.retry();
    expect(started).toHaveLength(1);
    latest().ends(1);
    expect(nextStart(started)).toBe(2000);
  });
});
