import { expect, test } from 'vitest';
import { freeArea } from './workAreas.ts';

const DESKTOP = { width: 3200, height: 1200 };
/** The second one is higher, and stands to the right. */
const screens = [
  { x: 0, y: 224, width: 1280, height: 800 },
  { x: 1280, y: 0, width: 1920, height: 1200 },
];

test.each([
  [
    'below the first',
    { edge: 'bottom', reach: 216, from: 0, to: 1279 },
    ['0,224,1280,760', '1280,0,1920,1200'],
  ],
  [
    'above the second',
    { edge: 'top', reach: 30, from: 1280, to: 3199 },
    ['0,224,1280,800', '1280,30,1920,1170'],
  ],
  ['between them', { edge: 'left', reach: 1340, from: 0, to: 1199 }, ['0,224,1280,800', '1340,0,1860,1200']],
  [
    'at the right end',
    { edge: 'right', reach: 60, from: 0, to: 1199 },
    ['0,224,1280,800', '1280,0,1860,1200'],
  ],
] as const)('a bar %s takes room there only', (_where, bar, expected) => {
  const areas = screens.map((screen) => Object.values(freeArea(screen, [bar], DESKTOP)).join());
  expect(areas).toEqual(expected);
});
