import { describe, expect, it } from 'vitest';
import {
  graphicsFingerprint,
  shouldRelaunchWithoutGpu,
  shouldStartWithSoftwareRendering,
} from './graphicsFallback.ts';

describe('graphicsFingerprint', () => {
  it.each([
    ['1.4.2', 'NAME="Any"\nVERSION_ID="13"\n', '1.4.2|13'],
    ['1.4.2', 'BUILD_ID=rolling\nVERSION_ID="13"', '1.4.2|rolling'],
    ['1.4.2', 'BUILD_ID=\nVERSION_ID=13', '1.4.2|13'],
    ['', '', '0|'],
  ])('of %j and %j is %j', (version, osRelease, fingerprint) => {
    expect(graphicsFingerprint(version, osRelease)).toBe(fingerprint);
  });
});

describe('a launch', () => {
  it.each([
    ['linux', ['--disable-gpu'], null, false, false],
    ['linux', ['--disable-gpu=1'], 'a', false, false],
    ['linux', [], null, false, true],
    ['linux', ['--disable-gpu-sandbox'], 'a', true, false],
    ['linux', [], 'b', false, true],
    ['darwin', [], 'a', false, false],
    ['win32', [], null, false, false],
  ])('on %s with %j and mark %j: software %s, relaunch %s', (platform, argv, mark, software, relaunch) => {
    const launch = { platform, argv, fingerprint: 'a', stored: mark === null ? null : { fingerprint: mark } };
    expect(shouldStartWithSoftwareRendering(launch)).toBe(software);
    expect(shouldRelaunchWithoutGpu(launch)).toBe(relaunch);
  });
});
