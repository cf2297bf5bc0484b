import type { HookKeyDown, KeyboardHook, KeyListeners } from './keyboardHook.ts';

export interface FakeKeyboardHook extends KeyboardHook {
  running: boolean;
  starts: number;
  /** The next start throws this. */
  refusal: Error | null;
  readonly listening: number;
  press(event: Partial<HookKeyDown> & { keycode: number }): void;
  release(event: Partial<HookKeyDown> & { keycode: number }): void;
  click(): void;
}

const UP = { shiftKey: false, ctrlKey: false, altKey: false, metaKey: false };

/** Its keys come from the test. */
export const fakeKeyboardHook = (keyCodes: Record<string, number>): FakeKeyboardHook => {
  const keys = new Set<KeyListeners>();
  const clicks = new Set<() => void>();
  return {
    keyCodes,
    running: false,
    starts: 0,
    refusal: null,
    get listening() {
      return keys.size;
    },
    listenToKeys(listeners) {
      keys.add(listeners);
      return () => keys.delete(listeners);
    },
    listenToMouseDown(listener) {
      clicks.add(listener);
      return () => clicks.delete(listener);
    },
    start() {
      if (this.refusal) throw this.refusal;
      this.running = true;
      this.starts += 1;
    },
    stop() {
      this.running = false;
    },
    press(event) {
      if (this.running) for (const { keydown } of keys) keydown({ ...UP, ...event });
    },
    release(event) {
      if (this.running) for (const { keyup } of keys) keyup({ ...UP, ...event });
    },
    click() {
      if (this.running) for (const listener of clicks) listener();
    },
  };
};
