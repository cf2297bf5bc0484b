import { expect, test } from 'vitest';
import { hookKeyPresses } from './hookKeyPresses.ts';
import { fakeKeyboardHook } from './keyboardHook.fake.ts';
import { KEYS } from './keys.ts';

test('presses in the one window count from the last call on; a function key, a modifier and the hotkey type nothing', () => {
  const hook = fakeKeyboardHook({});
  let inFront: boolean | null = null;
  const foregroundIsExactWindow = () => inFront;
  const presses = hookKeyPresses(() => ({ hook, error: null }), { foregroundIsExactWindow });
  const press = (...names: (keyof typeof KEYS)[]) => {
    for (const name of names) hook.press({ keycode: KEYS[name].hook });
  };

  presses.countIn(1n, ['leftControl', 'e']);
  press('a', 'f8', 'f8', 'leftControl');
  hook.press({ keycode: KEYS.e.hook, ctrlKey: true });
  expect(presses.count()).toBe(1);
  hook.press({ keycode: KEYS.e.hook, ctrlKey: true, shiftKey: true });
  hook.press({ keycode: KEYS.e.hook });
  expect(presses.count()).toBe(3);
  presses.countIn(1n);
  inFront = false;
  press('a');
  inFront = true;
  press('b');
  expect([presses.count(), hook.listening]).toEqual([1, 1]);
  presses.stop();
  press('c');
  expect([presses.count(), hook.listening]).toEqual([1, 0]);
});

test('where the hook is refused, no press is known and nothing fails', () => {
  const hook = fakeKeyboardHook({});
  hook.refusal = new Error('not allowed');
  for (const loaded of [hook, null]) {
    const presses = hookKeyPresses(() => ({ hook: loaded, error: null }), {
      foregroundIsExactWindow: () => true,
    });
    presses.countIn(null);
    expect(presses.count()).toBe(0);
  }
});
