import { expect, test } from 'vitest';
import { staticT } from '#shared/translate.ts';
import { overlayContent } from './overlayContent.ts';
import { createOverlayStore, type OverlayState } from './overlayState.ts';

const shown = (change: Partial<OverlayState>) => {
  const store = createOverlayStore({ credits: 3, audioVizMode: 'bars' });
  store.set(change);
  return overlayContent(store.get(), (key, values) => staticT('en', key, values));
};

test.each<[Partial<OverlayState>, object]>([
  [
    { recoveryMode: true, sessionState: 'finalizing' },
    { kind: 'recovery', message: '🔄 Reconnecting...' },
  ],
  [
    { sessionState: 'error', showError: true, errorMessage: 'Why' },
    { kind: 'error', message: 'Why' },
  ],
  [
    { sessionState: 'finalizing', recordingTime: 3.14 },
    { kind: 'processing', progress: 'Processing (3.1s)…' },
  ],
  [{ sessionState: 'finalizing' }, { kind: 'processing', progress: 'Processing…' }],
  [
    { sessionState: 'finalizing', statusSuppressed: false, awaitingReleaseMessage: 'Out of credits' },
    { kind: 'processing', progress: 'Processing…', message: 'Out of credits' },
  ],
  [
    { isInitializing: true, wsStatus: 'connected' },
    { kind: 'initializing', message: 'Initializing' },
  ],
  [
    { isInitializing: true, wsStatus: 'connecting' },
    { kind: 'initializing', message: 'Connecting…' },
  ],
  [
    { isInitializing: true, wsStatus: 'connecting', hasConnectedOnce: true },
    { kind: 'initializing', message: 'Reconnecting...' },
  ],
  [{}, { kind: 'waveform', isActive: false, timer: null }],
])('%j shows %j', (state, content) => {
  expect(shown(state)).toEqual(content);
});

test.each([
  [7.31, 3, { time: '0:07.3', credits: '3.00', countdown: '', isApproachingLimit: false }],
  [5.96, null, { time: '0:05.0', credits: '—' }],
  [48.2, 3, { time: '0:48.2', countdown: '⏱️ 12s', isApproachingLimit: true }],
  [65.3, 3, { time: '1:05.3', countdown: '' }],
])('%s s with %s credits: %j', (recordingTime, credits, timer) => {
  const state = { sessionState: 'recording', showTimer: true, recordingTime, credits } as const;
  expect(shown(state)).toMatchObject({ kind: 'waveform', isActive: true, timer });
});
