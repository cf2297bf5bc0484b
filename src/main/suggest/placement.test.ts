import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { popupHeight, SHADOW_BLEED } from '#shared/suggest/popupSize.ts';
import { type CaretAnswer, createCaretAnchor } from './caretAnchor.ts';
import { coversDisplay } from './fullscreen.ts';
import { createGameChat } from './gameChat.ts';
import { placeAtCaret, placeInWindow, placeOnDisplay } from './placement.ts';

beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => vi.useRealTimers());

const AREA = { x: 0, y: 30, width: 1280, height: 770 };
const ONE_ROW = popupHeight(1, 'suggest');

test('the window is as high as what it shows', () => {
  expect([ONE_ROW, popupHeight(5, 'suggest'), popupHeight(2, 'recall'), popupHeight(0, 'offer')]).toEqual([
    140, 316, 202, 140,
  ]);
});

describe('the card', () => {
  test('stands right above the typed line, else right below it', () => {
    const above = placeAtCaret({ x: 400, y: 400, height: 18 }, AREA, ONE_ROW);
    expect(above).toEqual({ x: 376, y: 400 - 2 - ONE_ROW + SHADOW_BLEED });
    const below = placeAtCaret({ x: 400, y: 60, height: 18 }, AREA, ONE_ROW);
    expect(below.y + SHADOW_BLEED).toBe(80);
  });

  test('stays on the display, its shadow may leave it', () => {
    expect(placeAtCaret({ x: 1270, y: 400, height: 18 }, AREA, ONE_ROW).x).toBe(1280 - 408 + SHADOW_BLEED);
    expect(placeInWindow({ x: -300, y: 0, width: 300, height: 2000 }, AREA, ONE_ROW)).toEqual({
      x: -SHADOW_BLEED,
      y: 800 - ONE_ROW,
    });
  });

  test('goes to the bottom of the window, or of the display', () => {
    const window = { x: 100, y: 100, width: 600, height: 400 };
    expect(placeInWindow(window, AREA, ONE_ROW)).toEqual({ x: 196, y: 500 - ONE_ROW - 16 });
    expect(placeOnDisplay(AREA, ONE_ROW, true)).toEqual({ x: 884, y: 800 - ONE_ROW - 16 });
    expect(placeOnDisplay(AREA, ONE_ROW, false).x).toBe(436);
  });
});

test.each([
  [1, true],
  [3, false],
])('a window %i px inside of each edge covers the display: %s', (gap, covers) => {
  const display = { x: 0, y: 0, width: 1280, height: 800 };
  const window = { x: gap, y: gap, width: 1280 - 2 * gap, height: 800 - 2 * gap };
  expect(coversDisplay(window, display)).toBe(covers);
  expect(coversDisplay(null, display)).toBe(false);
});

test("a game's chat opens and closes with Enter, and after a minute by itself", () => {
  const chat = createGameChat();
  const after = (key: 'enter' | 'escape') => {
    chat.onHardKey(key);
    return chat.isOpen();
  };
  expect([after('enter'), after('enter'), after('enter'), after('escape')]).toEqual([
    true,
    false,
    true,
    false,
  ]);
  chat.onHardKey('enter');
  vi.advanceTimersByTime(50_000);
  chat.onKey();
  vi.advanceTimersByTime(50_000);
  expect(chat.isOpen()).toBe(true);
  vi.advanceTimersByTime(11_000);
  expect(chat.isOpen()).toBe(false);
});

describe('the caret', () => {
  const HERE = { x: 5, y: 5, height: 16 };
  const anchorWith = (answers: [number, CaretAnswer][], polls = false) => {
    const moved = vi.fn();
    const read = vi.fn(async () => {
      const [ms, answer] = answers.shift() ?? [0, null];
      await new Promise((resolve) => setTimeout(resolve, ms));
      return answer;
    });
    return { anchor: createCaretAnchor({ read, polls, windowInFront: () => null, moved }), read, moved };
  };
  const timeOf = async (wait: Promise<void>) => {
    const started = Date.now();
    let ended = 0;
    void wait.then(() => {
      ended = Date.now();
    });
    await vi.advanceTimersByTimeAsync(1000);
    return ended - started;
  };

  test('is waited for as long as nobody notices, and moves the popup when it comes later', async () => {
    const { anchor, moved } = anchorWith([
      [10, HERE],
      [500, HERE],
    ]);
    expect(await timeOf(anchor.find())).toBe(10);
    expect(anchor.position()).toEqual(HERE);
    expect(moved).not.toHaveBeenCalled();
    expect(await timeOf(anchor.find())).toBe(30);
    expect(moved).toHaveBeenCalledTimes(1);
  });

  test('is not waited for where it is not told, and asked for again where it may come', async () => {
    expect(await timeOf(anchorWith([[5, 'refused']]).anchor.find())).toBe(5);
    const { anchor, read } = anchorWith([], true);
    expect(await timeOf(anchor.find())).toBeLessThanOrEqual(150);
    expect(read.mock.calls.length).toBeGreaterThan(3);
  });

  test('is forgotten with a click, also what was asked before it', async () => {
    const { anchor } = anchorWith([[20, HERE]]);
    const found = anchor.find();
    await vi.advanceTimersByTimeAsync(10);
    anchor.forget();
    await vi.advanceTimersByTimeAsync(100);
    await found;
    expect(anchor.position()).toBeNull();
  });
});
