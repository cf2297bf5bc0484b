import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createWaylandInject } from './waylandInject.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const helper = ({ writable = true, active = true } = {}) => {
  const lines: string[] = [];
  const inject = createWaylandInject();
  inject.setSink((line) => {
    if (writable) lines.push(line);
    return writable;
  });
  inject.setActive(active);
  return { inject, lines };
};

test('commands are numbered and answered in any order', async () => {
  const { inject, lines } = helper();
  const pasted = inject.pasteOnClearTracked('ctrl-v');
  const deleted = inject.backspaceTracked(2.7);
  expect(lines).toEqual(['key-on-clear ctrl+v @1', 'backspace 2 @2']);
  inject.resolveInject(2, true);
  inject.resolveInject(1, false);
  expect([await pasted, await deleted]).toEqual(['dropped', true]);
});

test('an answer that comes too late, or never, costs the time limit and no more', async () => {
  const { inject } = helper();
  const copied = inject.copyOnClearTracked();
  const pasted = inject.pasteOnClearTracked('shift-insert', 50);
  await vi.advanceTimersByTimeAsync(2500);
  inject.resolveInject(1, true);
  expect([await copied, await pasted]).toEqual([false, 'unknown']);
});

test('when the helper ends, nobody goes on waiting', async () => {
  const { inject } = helper();
  inject.notePopupGrab(true);
  const waiting = [inject.pasteOnClearTracked('ctrl-v'), inject.pasteTracked('ctrl-v')];
  inject.setActive(false);
  expect(await Promise.all(waiting)).toEqual(['dropped', false]);
  inject.setActive(true);
  expect(inject.isPopupGrabActive()).toBe(false);
});

test('what cannot be sent is said at once, so that the caller presses keys itself', () => {
  const idle = helper({ active: false });
  expect(idle.inject.pasteTracked('ctrl-v')).toBeUndefined();
  expect(idle.inject.key('tab')).toBe(false);
  idle.inject.setActive(true);
  expect(idle.inject.backspaceTracked(0)).toBeUndefined();
  void idle.inject.pasteTracked('ctrl-v');
  expect(idle.lines).toEqual(['key ctrl+v @1']);

  const { inject } = helper({ writable: false });
  expect(inject.pasteTracked('ctrl-v')).toBeUndefined();
  inject.setSink(() => {
    throw new Error('the pipe is closed');
  });
  expect([inject.releaseMods(), inject.pasteTracked('ctrl-v')]).toEqual([false, undefined]);
});

test('the popup’s keys are grabbed only while the helper works, and released in any case', () => {
  const { inject, lines } = helper({ active: false });
  expect(inject.popupGrab(true)).toBe(false);
  expect(inject.popupGrab(false)).toBe(true);
  inject.setActive(true);
  inject.popupGrab(true, true);
  expect(lines).toEqual(['popup-grab off', 'popup-grab on 1']);
});
