import { expect, test } from 'vitest';
import { nextSpeechStatus, pttHotkeyLabel, speechPreflight } from './speechRules.ts';

test('the first reason that keeps dictation from starting is told', () => {
  const fine = { armed: true, active: true, speechOn: true, globalOn: true, helper: 'ok' } as const;
  expect([
    speechPreflight(fine),
    speechPreflight({ ...fine, armed: false }),
    speechPreflight({ ...fine, active: false, speechOn: false }),
    speechPreflight({ ...fine, globalOn: false }),
    speechPreflight(fine, 'missing'),
    speechPreflight({ ...fine, helper: 'blocked' }),
    speechPreflight({ ...fine, helper: 'blocked' }, 'ok'),
  ]).toEqual([null, 'unavailable', 'appOff', 'offGlobal', 'helperBlocked', 'helperBlocked', null]);
});

test('an end without a text is a failure only once somebody was heard', () => {
  const idle = { state: 'idle' };
  expect([
    nextSpeechStatus('starting', idle),
    nextSpeechStatus('listening', idle),
    nextSpeechStatus('success', idle),
  ]).toEqual(['ready', 'pendingNoResult', 'success']);
  expect(nextSpeechStatus('listening', { state: 'awaiting_release' })).toBe('processing');
  expect([pttHotkeyLabel('linux'), pttHotkeyLabel('constructor')]).toEqual(['Ctrl+Super/Win', 'Ctrl+Win']);
});
