import { beforeEach, expect, it, vi } from 'vitest';

const { relaunchWithArgs, writeGpuFallbackMark, dropGpuFallbackMark } = vi.hoisted(() => ({
  relaunchWithArgs: vi.fn(async () => true),
  writeGpuFallbackMark: vi.fn(),
  dropGpuFallbackMark: vi.fn(),
}));
vi.mock('./relaunchWithArgs.ts', () => ({ relaunchWithArgs }));
vi.mock('./gpuFallbackMark.ts', () => ({ writeGpuFallbackMark, dropGpuFallbackMark }));
vi.mock('./graphics.ts', () => ({
  thisLaunch: () => ({ platform: 'linux', argv: [], fingerprint: '1|13', stored: null }),
}));

import { mainWindowHidden, mainWindowShown, noteFirstFrame } from './noFrameWatchdog.ts';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('process', { ...process, platform: 'linux' });
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

let loading = false;
const isLoading = () => loading;

it('brings the program back without the GPU when a shown window stays empty for 20 s', () => {
  mainWindowShown(isLoading);
  vi.advanceTimersByTime(19_000);
  mainWindowHidden();
  mainWindowShown(isLoading);
  vi.advanceTimersByTime(19_000);
  loading = true;
  vi.advanceTimersByTime(1000);
  loading = false;
  vi.advanceTimersByTime(19_000);
  expect(relaunchWithArgs).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1000);
  expect(writeGpuFallbackMark).toHaveBeenCalledWith({ fingerprint: '1|13' });
  expect(relaunchWithArgs).toHaveBeenCalledWith(['--disable-gpu']);

  mainWindowShown(isLoading);
  noteFirstFrame();
  vi.advanceTimersByTime(60_000);
  expect(relaunchWithArgs).toHaveBeenCalledTimes(1);
  expect(dropGpuFallbackMark).toHaveBeenCalled();
});
