import { expect, test } from 'vitest';
import { hookTouches } from './hookTouches.ts';
import { fakeKeyboardHook } from './keyboardHook.fake.ts';
import { KEYS } from './keys.ts';

test('keys and clicks count, but not the chord that is held to speak', () => {
  const hook = fakeKeyboardHook({});
  const touches = hookTouches(() => ({ hook, error: null }));
  expect(touches()).toBe(0);
  // Windows hears a key without a code, too: it keeps the start menu closed.
  for (const keycode of [KEYS.leftControl.hook, KEYS.leftCommand.hook, 0]) hook.press({ keycode });
  expect(touches()).toBe(0);
  hook.press({ keycode: KEYS.backspace.hook });
  hook.click();
  expect([touches(), hook.listening]).toEqual([2, 1]);
});
