import { expect, test } from 'vitest';
import { type PasteFocusProbes, settleFocusHandback, verifySecondaryPasteFocus } from './pasteFocus.ts';
import { decidePasteFocusCapture } from './pasteTargets.ts';

/** A clock that runs only while somebody sleeps. */
const fakeClock = () => {
  let time = 0;
  return {
    now: () => time,
    async sleep(ms: number) {
      time += ms;
    },
  };
};

type Answers = Partial<Record<'fgIsTarget' | 'fgIsOurs' | 'focusReady', boolean | null>>;

/** What the system tells from each moment on. */
const desk = (...story: [from: number, answers: Answers][]) => {
  const clock = fakeClock();
  const restored: number[] = [];
  const ask = (name: keyof Answers) => () =>
    story.findLast(([from]) => clock.now() >= from)?.[1][name] ?? null;
  const probes: PasteFocusProbes = {
    fgIsTarget: ask('fgIsTarget'),
    fgIsOurs: ask('fgIsOurs'),
    focusReady: ask('focusReady'),
    restore: () => void restored.push(clock.now()),
  };
  return { ...clock, probes, restored };
};

const READY = { fgIsTarget: true, fgIsOurs: false, focusReady: true };

test.each<[string, [number, Answers][], object, object]>([
  ['in front for a moment', [[0, READY]], {}, { ok: true, reason: 'ready', ms: 60 }],
  ['a later piece needs no moment', [[0, READY]], { stableMs: 0 }, { ok: true, reason: 'ready', ms: 0 }],
  ['nothing can be told', [[0, {}]], {}, { ok: true, reason: 'ready' }],
  [
    'ours leaves late',
    [
      [0, { fgIsOurs: true }],
      [300, READY],
    ],
    {},
    { ok: true, ms: 360 },
  ],
  ['ours stays', [[0, { fgIsOurs: true }]], {}, { ok: false, reason: 'ours', ms: 1005 }],
  [
    'another application comes',
    [
      [0, READY],
      [30, { fgIsTarget: false }],
    ],
    {},
    { ok: false, reason: 'other' },
  ],
  [
    'no field has the focus',
    [[0, { ...READY, focusReady: false }]],
    {},
    { ok: true, reason: 'unverified', ms: 255 },
  ],
])('before a chord: %s', async (_, story, options, expected) => {
  const { probes, now, sleep } = desk(...story);
  expect(await verifySecondaryPasteFocus(probes, { ...options, now, sleep })).toMatchObject(expected);
});

test('the target is asked back once, and only when it is not there', async () => {
  const away = desk([0, { fgIsTarget: false }]);
  expect(await verifySecondaryPasteFocus(away.probes, { ...away, restore: true })).toMatchObject({
    restored: true,
  });
  const there = desk([0, READY]);
  await verifySecondaryPasteFocus(there.probes, { ...there, restore: true });
  expect([away.restored, there.restored]).toEqual([[0], []]);
});

test('a target that does not come politely is forced, once', async () => {
  const { probes, now, sleep } = desk([0, { fgIsTarget: false }], [400, READY]);
  const result = await settleFocusHandback({ ...probes, now, sleep, force: () => false });
  expect(result).toMatchObject({ fgIsTarget: true, focusReady: true, retried: true });
  const gone = desk([0, { fgIsTarget: false }]);
  expect(await settleFocusHandback({ ...gone.probes, ...gone, force: () => null })).toMatchObject({
    fgIsTarget: false,
    focusReady: false,
  });
});

test.each([
  [{ ours: true, ownMainInFront: false, held: true, chain: true }, 'keep'],
  [{ ours: true, ownMainInFront: false, held: true, chain: false }, 'clear'],
  [{ ours: true, ownMainInFront: true, held: false, chain: false }, 'capture'],
  [{ ours: true, ownMainInFront: true, held: false, chain: true }, 'clear'],
  [{ ours: null, ownMainInFront: null, held: true, chain: false }, 'capture'],
])('%o: %s', (situation, decision) => {
  expect(decidePasteFocusCapture(situation)).toBe(decision);
});
