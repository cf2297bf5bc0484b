import { afterEach, expect, test, vi } from 'vitest';
import { createPopupKeys, type PopupKeysNeeds } from './popupKeys.ts';

afterEach(() => void vi.useRealTimers());

test('a press counts once, however late its second way tells of it', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const presses = new Map<string, () => void>();
  const hotkeys = {
    put: (...rows: { id: string; press(): void }[]) => {
      for (const { id, press } of rows) presses.set(id, press);
    },
    remove: (...ids: string[]) => {
      for (const id of ids) presses.delete(id);
    },
    isBound: (id: string) => presses.has(id),
  } as unknown as PopupKeysNeeds['hotkeys'];
  // As after a snippet was taken.
  const keys = createPopupKeys({ hotkeys, press: () => keys.release() });
  for (const lateMs of [0, 200, 1500]) {
    keys.take(false);
    presses.get('suggest:tab')?.();
    vi.advanceTimersByTime(lateMs);
    expect(keys.claims('tab')).toBe(true);
    expect(keys.claims('tab')).toBe(false);

    keys.take(false);
    const press = presses.get('suggest:tab');
    expect(keys.claims('tab')).toBe(true);
    vi.advanceTimersByTime(lateMs);
    press?.();
    expect(keys.claims('tab')).toBe(false);
  }
});
