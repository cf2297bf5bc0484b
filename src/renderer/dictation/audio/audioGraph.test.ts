// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { writeMicDevicePref } from '../../speech/micDevice.ts';
import { createSpeechSessions } from '../speechSessions.ts';
import { fakeMedia } from '../testing/fakeMedia.ts';
import { createAudioGraph } from './audioGraph.ts';
import type { Media } from './media.ts';

const open = (change: (media: Media) => Partial<Media>) => {
  const sound = fakeMedia();
  const sessions = createSpeechSessions();
  const media = { ...sound.media, ...change(sound.media) };
  const nothing = () => {};
  const graph = createAudioGraph({ media, sessions, onSamples: nothing, onAnalyser: nothing, log: nothing });
  return { sound, sessions, graph };
};

test('callers at the same time share one graph', async () => {
  const { graph, sound } = open(() => ({}));
  await Promise.all([graph.prepareAudioGraph(), graph.prepareAudioGraph()]);
  expect(sound.contexts()).toBe(1);
});

test('the graph sleeps while nobody speaks, and never while somebody does', async () => {
  vi.useFakeTimers();
  const { graph, sound, sessions } = open(() => ({}));
  await graph.connectMicrophone(sessions.begin());
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sound.isRunning()).toBe(true);
  graph.sleepSoon();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(sound.isRunning()).toBe(false);
  await graph.connectMicrophone(sessions.begin());
  expect([sound.isRunning(), sound.microphones.length]).toEqual([true, 1]);
  vi.useRealTimers();
});

test('a context that does not wake up is replaced', async () => {
  let asleep = true;
  const { graph, sound, sessions } = open((media) => ({
    createContext() {
      const context = media.createContext();
      if (!asleep) return context;
      asleep = false;
      return Object.assign(context, { state: 'suspended', resume: () => Promise.reject(new Error('no')) });
    },
  }));
  await graph.connectMicrophone(sessions.begin());
  expect([sound.contexts(), graph.isMicrophoneLive()]).toEqual([2, true]);
});

test('what can not be built says why, once somebody wants to speak', async () => {
  const { graph, sessions } = open(() => ({
    createCaptureNode: () => Promise.reject(new Error('no module')),
  }));
  await graph.prepareAudioGraph();
  await expect(graph.connectMicrophone(sessions.begin())).rejects.toThrow(
    'Audio context could not be created (no module)',
  );
});

test('a muted microphone is not kept open', async () => {
  const { graph, sound, sessions } = open((media) => ({
    async openMicrophone(audio) {
      const stream = await media.openMicrophone(audio);
      Object.assign(stream.getTracks()[0]!, { muted: true });
      return stream;
    },
  }));
  await expect(graph.connectMicrophone(sessions.begin())).rejects.toThrow('micMuted');
  expect(sound.isOpen()).toBe(false);
});

test('a microphone that opens after the user has pressed again is closed at once', async () => {
  const { graph, sound, sessions } = open(() => ({}));
  const late = graph.connectMicrophone(sessions.begin());
  sessions.begin();
  await expect(late).rejects.toThrow('stopped or replaced');
  expect(sound.isOpen()).toBe(false);
});

test('another microphone is heard from the next press on, not from the next start', async () => {
  const { graph, sound, sessions } = open(() => ({}));
  const press = async () => {
    await graph.connectMicrophone(sessions.begin());
    return sound.microphones.map(({ live }) => live);
  };
  expect(await press()).toEqual([true]);
  expect(await press()).toEqual([true]);
  writeMicDevicePref('headset', 'Headset');
  expect(await press()).toEqual([false, true]);
  sound.changeDevices();
  expect(await press()).toEqual([false, false, true]);
  expect(await press()).toEqual([false, false, true]);
});
