import { expect, test, vi } from 'vitest';
import { type TrayMenuParts, trayMenu } from './trayMenu.ts';

const parts = (isOff: boolean): TrayMenuParts => ({
  text: (key) => key,
  isOff,
  flags: { suggestions: true, recall: false },
  turnOn: vi.fn(),
  open: vi.fn(),
  setFlag: vi.fn(),
  quit: vi.fn(),
});

test('switched off, the menu begins with what switches it on', () => {
  const held = parts(true);
  const [first] = trayMenu(held);
  expect(first?.label).toBe('trayTurnOn');
  first?.click?.({} as never, undefined, {} as never);
  expect(held.turnOn).toHaveBeenCalled();
  expect(trayMenu(parts(false))[0]?.label).toBe('trayOpen');
});

test('the suggestions can be switched there, each for itself', () => {
  const held = parts(false);
  const boxes = trayMenu(held).filter(({ type }) => type === 'checkbox');
  expect(boxes.map(({ label, checked }) => [label, checked])).toEqual([
    ['traySuggestions', true],
    ['trayRecall', false],
  ]);
  boxes[1]?.click?.({ checked: true } as never, undefined, {} as never);
  expect(held.setFlag).toHaveBeenCalledWith('recall', true);
});
