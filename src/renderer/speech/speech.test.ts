// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import { buildAudioConstraints, openMicrophone, readMicDevicePref, writeMicDevicePref } from './micDevice.ts';
import { normalizeStoredWhisperSettings, recordingLanguage } from './speechLanguage.ts';

beforeEach(() => localStorage.clear());

const store = (autoDetect: string, language: string, source: string | null) => {
  const values = {
    whisper_auto_detect: autoDetect,
    whisper_language: language,
    whisper_language_source: source,
  };
  for (const [key, value] of Object.entries(values)) if (value !== null) localStorage.setItem(key, value);
};
const stored = () =>
  ['whisper_auto_detect', 'whisper_language', 'whisper_language_source'].map((key) =>
    localStorage.getItem(key),
  );

test.each([
  ['en', 'nl', ['true', 'en', 'seed']],
  ['en', 'fr', ['false', 'en', 'seed']],
  ['ro', 'ro', ['true', 'ro', 'seed']],
  [null, 'en', ['true', 'en', 'seed']],
  ['de', 'nl', ['false', 'de', 'seed']],
  ['pt-BR', 'pt', ['false', 'pt', 'seed']],
])('interface "%s" on a computer in "%s" begins with %j', (locale, system, expected) => {
  if (locale) localStorage.setItem('locale', locale);
  normalizeStoredWhisperSettings(system);
  expect(stored()).toEqual(expected);
});

test.each<[string, string, [string, string, string | null], (string | null)[]]>([
  ['a seeded English never starts detecting', 'en', ['false', 'en', 'seed'], ['false', 'en', 'seed']],
  ['a seeded language follows the interface', 'fr', ['false', 'de', 'seed'], ['false', 'fr', 'seed']],
  ["the user's choice stays", 'fr', ['true', 'ja', null], ['true', 'ja', null]],
])('%s', (_, locale, before, after) => {
  localStorage.setItem('locale', locale);
  store(...before);
  normalizeStoredWhisperSettings('nl');
  expect(stored()).toEqual(after);
});

test('a recording goes in the chosen language, or in whichever it is', () => {
  expect(recordingLanguage()).toBe('en');
  store('false', 'JA', 'user');
  expect(recordingLanguage()).toBe('ja');
  store('true', 'ja', 'user');
  expect(recordingLanguage()).toBeNull();
});

test('the chosen microphone is a wish, the system default is none', () => {
  writeMicDevicePref('usb-1', 'Headset');
  expect(readMicDevicePref()).toEqual({ id: 'usb-1', label: 'Headset' });
  expect(buildAudioConstraints(readMicDevicePref())).toMatchObject({ deviceId: { ideal: 'usb-1' } });
  for (const id of ['system-default', 'default'])
    expect(buildAudioConstraints({ id })).not.toHaveProperty('deviceId');
  writeMicDevicePref('');
  expect(readMicDevicePref()).toBeUndefined();
});

test('the chosen microphone opens itself; once it is gone another one does, and a refusal stays one', async () => {
  const refused: Record<string, string> = {};
  const getUserMedia = vi.fn(async ({ audio }: { audio: { deviceId?: object } }) => {
    const name = refused[JSON.stringify(audio.deviceId)];
    if (name) throw Object.assign(new Error(name), { name });
    return audio;
  });
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } });
  const open = () => openMicrophone(buildAudioConstraints({ id: 'usb-1' }));
  expect(await open()).toMatchObject({ deviceId: { exact: 'usb-1' } });
  refused['{"exact":"usb-1"}'] = 'OverconstrainedError';
  expect(await open()).toMatchObject({ deviceId: { ideal: 'usb-1' } });
  refused['{"exact":"usb-1"}'] = 'NotAllowedError';
  await expect(open()).rejects.toThrow('NotAllowedError');
  vi.unstubAllGlobals();
});
