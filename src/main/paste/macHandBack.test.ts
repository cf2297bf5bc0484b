import { expect, test, vi } from 'vitest';
import { focusWith, macFocusFiles } from '../ports/mac/macFocusAddon.ts';
import { createMacHandBack } from './macHandBack.ts';

vi.mock('electron', () => ({ app: {} }));

const MOUSE = { x: 1, y: 1 };
const MIDDLE = { x: 9, y: 9 };

test.each([
  ['under the mouse', 'quick_access', [MOUSE], [['fast', MOUSE]]],
  [
    'under our window',
    'picker',
    [MIDDLE],
    [
      ['fast', MOUSE],
      ['fast', MIDDLE],
    ],
  ],
  [
    'nowhere',
    'preview',
    [],
    [
      ['fast', MOUSE],
      ['fast', MIDDLE],
      ['standard', MOUSE],
      ['standard', MIDDLE],
    ],
  ],
  ['where the answer was asked for', 'ai_command', [{ x: 5, y: 5 }], [['fast', { x: 5, y: 5 }]]],
] as const)('the application %s gets the keyboard', async (_, origin, applications, tried) => {
  const asked: unknown[] = [];
  const addon = (name: string) => (point: unknown) => {
    asked.push([name, point]);
    return applications.some((place) => JSON.stringify(place) === JSON.stringify(point));
  };
  let mouse = { x: 5, y: 5 };
  const { noteSummoned, handBack } = createMacHandBack({
    focusAddons: [addon('fast'), addon('standard')],
    hideApp: async () => {},
    cursor: () => mouse,
    centreOf: () => MIDDLE,
  });
  noteSummoned();
  mouse = MOUSE;
  expect(await handBack(origin)).toBe(applications.length > 0);
  expect(asked).toEqual(tried);
});

test('the first file that can focus is used, and a failing one answers no', () => {
  const places = { script: '/app/main', application: '/app', resources: '/res', working: '/cwd' };
  const files = macFocusFiles('native', { ...places, isPackaged: true });
  expect(files.some((file) => file.startsWith('/cwd'))).toBe(false);
  const calls: number[][] = [];
  const load = (file: string) => {
    if (file.startsWith('/app')) throw new Error('missing');
    return { focusAtPoint: (x: number, y: number) => calls.push([x, y]) };
  };
  expect([
    focusWith(files, load)({ x: 1.9, y: 2 }),
    focusWith([], load)(MOUSE),
    focusWith(files, load)(null),
  ]).toEqual([true, false, false]);
  expect(calls).toEqual([[1, 2]]);
});
