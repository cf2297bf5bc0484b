// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createHearing } from './hearing.ts';
import { chosenDevice, inputDevicesOf } from './inputDevices.ts';
import { LanguageProvider, useLanguage } from './LanguageProvider.tsx';
import { LanguageSelector } from './LanguageSelector.tsx';
import { createMicTester } from './micTester.ts';
import { findLanguages, speechLanguageOptions } from './speechLanguages.ts';

beforeEach(() => localStorage.clear());
afterEach(cleanup);

/** A tone at this level, as the analyser gives it. */
const toneOf = (decibels: number) =>
  Uint8Array.from({ length: 2048 }, (_, index) =>
    Math.round(128 + 128 * Math.SQRT2 * 10 ** (decibels / 20) * Math.sin(index / 5)),
  );

/** Listens for some seconds; answers each status that was seen, with its time. */
const listen = (seconds: number, soundAt: (ms: number) => Uint8Array) => {
  const hear = createHearing(0);
  const seen: [string, number][] = [];
  for (let now = 0; now <= seconds * 1000; now += 20) {
    const { status } = hear(soundAt(now), now);
    if (seen.at(-1)?.[0] !== status) seen.push([status, now]);
  }
  return seen;
};

test('a voice is heard after a moment, silence after a while', () => {
  expect(listen(2, () => toneOf(-40))).toEqual([
    ['listening', 0],
    ['heard', 300],
  ]);
  expect(listen(8, () => toneOf(-90))).toEqual([
    ['listening', 0],
    ['no-signal', 6020],
  ]);
  // A knock is no voice, but shows that something is there.
  expect(listen(8, (ms) => toneOf(ms === 4000 ? -10 : -90))).toEqual([['listening', 0]]);
});

test('the chosen microphone is found again, and the system default has a name', () => {
  const device = (deviceId: string, label: string, groupId = deviceId, kind = 'audioinput') =>
    ({ deviceId, label, groupId, kind }) as MediaDeviceInfo;
  const all = [
    device('default', 'Default - Headset', 'b'),
    device('a', 'Built-in'),
    device('b', 'Headset'),
    device('s', 'Speaker', 's', 'audiooutput'),
  ];
  const { inputs, systemDefaultName } = inputDevicesOf(all);
  expect([inputs.map(({ deviceId }) => deviceId), systemDefaultName]).toEqual([['a', 'b'], 'Headset']);
  expect(inputDevicesOf([device('default', 'Default - Desk mic', 'x')]).systemDefaultName).toBe('Desk mic');
  expect(chosenDevice(inputs, { id: 'b', label: '' })).toBe('b');
  expect(chosenDevice(inputs, { id: 'gone', label: 'Built-in' })).toBe('a');
  expect(chosenDevice(inputs, undefined)).toBe('system-default');
  expect(chosenDevice([], { id: 'b', label: '' })).toBe('');
});

test('a panel that is left listens to nothing, and one whose microphone was pulled out falls back', async () => {
  const microphone = (deviceId: string) => ({ kind: 'audioinput', deviceId, groupId: '', label: deviceId });
  let plugged = [microphone('headset'), microphone('desk')];
  const opened: unknown[] = [];
  const devices = Object.assign(new EventTarget(), {
    enumerateDevices: async () => plugged,
    getUserMedia(wanted: unknown) {
      opened.push(wanted);
      return Promise.reject(new Error('none'));
    },
  });
  vi.stubGlobal('navigator', {
    mediaDevices: devices,
    permissions: { query: async () => ({ state: 'granted' }) },
  });
  const settled = () => new Promise((resolve) => setTimeout(resolve));
  const tester = createMicTester({ startsByItself: true });
  tester.open()();
  await settled();
  expect(opened).toEqual([]);

  const close = tester.open();
  await settled();
  tester.select('headset');
  plugged = [microphone('desk')];
  devices.dispatchEvent(new Event('devicechange'));
  await settled();
  expect(tester.get().selection).toBe('system-default');
  expect(opened.length).toBeGreaterThan(0);
  close();
  vi.unstubAllGlobals();
});

test('the microphone is open only while the window with its test is to be seen', async () => {
  const tracks: { live: boolean; stop(): void }[] = [];
  const devices = Object.assign(new EventTarget(), {
    enumerateDevices: async () => [{ kind: 'audioinput', deviceId: 'desk', groupId: '', label: 'Desk' }],
    async getUserMedia() {
      const track = {
        live: true,
        stop() {
          track.live = false;
        },
      };
      tracks.push(track);
      return { getTracks: () => [track] };
    },
  });
  vi.stubGlobal('navigator', {
    mediaDevices: devices,
    permissions: { query: async () => ({ state: 'granted' }) },
  });
  class FakeContext {
    createAnalyser = () => ({ getByteTimeDomainData() {} });
    createMediaStreamSource = () => ({ connect() {} });
    close = async () => {};
  }
  vi.stubGlobal('AudioContext', FakeContext);
  const live = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    return tracks.map((track) => track.live);
  };
  const hide = (hidden: boolean) => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
    document.dispatchEvent(new Event('visibilitychange'));
  };

  const close = createMicTester({ startsByItself: true }).open();
  expect(await live()).toEqual([true]);
  hide(true);
  expect(await live()).toEqual([false]);
  hide(false);
  expect(await live()).toEqual([false, true]);
  close();
  expect(await live()).toEqual([false, false]);

  // Who comes back hours later has not asked for another test.
  const asked = createMicTester({ startsByItself: false });
  const closeAsked = asked.open();
  await live();
  asked.start();
  expect(await live()).toEqual([false, false, true]);
  hide(true);
  hide(false);
  expect(await live()).toEqual([false, false, false]);
  closeAsked();
  vi.unstubAllGlobals();
});

test('languages are found by either name, their code or their country', () => {
  const found = (typed: string) => findLanguages(speechLanguageOptions, typed).map(({ code }) => code);
  expect([found('DEU'), found('il'), found(' 日 ')]).toEqual([['de'], ['he'], ['ja']]);
  expect(found('')).toHaveLength(22);
});

const Settings = () => {
  const shared = useLanguage();
  return (
    <LanguageSelector
      autoDetect={shared.whisperAutoDetect}
      onAutoDetectChange={shared.handleWhisperAutoDetectChange}
      selectedLanguage={shared.whisperLanguage}
      onLanguageChange={shared.handleWhisperLanguageChange}
    />
  );
};

test('a language that was picked is kept for the next recording', async () => {
  localStorage.setItem('locale', 'de');
  render(<Settings />, { wrapper: LanguageProvider });
  const field = screen.getByRole('combobox', { name: 'Select Language' });
  expect(field).toHaveProperty('value', 'Deutsch');
  await userEvent.clear(field);
  await userEvent.type(field, 'japan{Enter}');
  const stored = () =>
    ['language', 'auto_detect', 'language_source'].map((key) => localStorage.getItem(`whisper_${key}`));
  expect(stored()).toEqual(['ja', 'false', 'user']);

  await userEvent.click(screen.getByRole('checkbox', { name: 'Auto-detect speech' }));
  expect(screen.queryByRole('combobox')).toBeNull();
  expect(stored()).toEqual(['ja', 'true', 'user']);
});
