import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AxAnswer, AxRef, MacAccessibility } from '../ports/mac/macAccessibility.ts';
import { createMacFieldReader } from './contextEngineMac.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const NO_VALUE = -25212;
const CANNOT_COMPLETE = -25204;

/** Objects are texts, numbers or lists; everything that is handed out must be given back. */
const fakeAx = (field: Record<string, unknown>, { systemCode = 0 } = {}) => {
  const objects = new Map<AxRef, unknown>();
  const woken: string[] = [];
  let last = 0n;
  const give = (value: unknown): AxRef => {
    last += 1n;
    objects.set(last, value);
    return last;
  };
  const answer = (value: unknown, code = NO_VALUE): AxAnswer =>
    value === undefined ? { code, value: null } : { code: 0, value: give(value) };
  const copy = (element: AxRef, attribute: string): AxAnswer => {
    const object = objects.get(element);
    if (object === 'system') {
      if (attribute === 'AXFocusedApplication') return answer('application');
      return answer(systemCode === 0 ? field : undefined, systemCode);
    }
    if (object === 'application') return answer(attribute === 'AXFocusedUIElement' ? field : undefined);
    return answer(field[attribute]);
  };
  const ax: MacAccessibility = {
    systemWide: () => give('system'),
    application: () => give('application'),
    copy,
    copyFor(_element, attribute, parameter) {
      const range = objects.get(parameter) as { location: number; length: number };
      return answer(field[`${attribute} ${range.location}+${range.length}`]);
    },
    set(_element, attribute, value) {
      const { location, length } = objects.get(value) as { location: number; length: number };
      field[attribute] = objects.get(value);
      field.AXSelectedText = String(field.AXValue).slice(location, location + length);
      return 0;
    },
    setTrue: (_element, attribute) => woken.push(attribute) - woken.length,
    pidOf: () => 7,
    textOf: (value) => String(objects.get(value)),
    makeRange: give,
    rangeOf: (value) => objects.get(value) as never,
    numbersOf: (value) => objects.get(value) as never,
    release: (object) => void objects.delete(object),
  };
  const reader = createMacFieldReader({ accessibility: () => ax, foregroundPid: () => 7, ownPid: 1 });
  return { reader, woken, unreleased: () => objects.size };
};

const FIELD = {
  AXRole: 'AXTextArea',
  AXSubrole: '',
  AXValue: 'first\nsecond line\nthird',
  AXSelectedText: '',
};
const at = (location: number) => ({ AXSelectedTextRange: { location, length: 0 } });

test.each([
  ['behind a small character', at(8), { 'AXBoundsForRange 7+1': [50, 20, 8, 16] }, { x: 58, width: 0 }],
  [
    'before the next one, when the last is as wide as a line',
    at(8),
    {
      'AXBoundsForRange 7+1': [0, 20, 400, 16],
      'AXBoundsForRange 8+1': [60, 20, 8, 16],
    },
    { x: 60, width: 0 },
  ],
  ['at the start', at(0), { 'AXBoundsForRange 0+1': [5, 20, 8, 16] }, { x: 5 }],
  [
    'in a low field without characters',
    at(0),
    { AXPosition: [9, 9], AXSize: [300, 30] },
    { x: 9, height: 30 },
  ],
])('the caret stands %s', (_what, caret, more, rect) => {
  const { reader, unreleased } = fakeAx({ ...FIELD, ...caret, ...more });
  expect(reader.macCaretRect()).toMatchObject(rect);
  expect(unreleased()).toBe(0);
});

test('the paragraph around the caret is selected, and nothing is read of a password', () => {
  const { reader, unreleased } = fakeAx({ ...FIELD, ...at(8) });
  expect(reader.selectParagraphMac()).toEqual({ applied: true, text: 'second line' });
  expect(reader.peekMacContext()?.selection).toBe('second line');
  const secret = fakeAx({ ...FIELD, ...at(8), AXSubrole: 'AXSecureTextField' }).reader;
  expect(secret.macFocusedFieldIsPassword()).toBe(true);
  expect([secret.peekMacContext(), secret.selectParagraphMac().applied]).toEqual([null, false]);
  expect(unreleased()).toBe(0);
});

test('an application that tells nothing is woken once in a while, one that is slow is asked by itself', () => {
  const silent = fakeAx(FIELD, { systemCode: NO_VALUE });
  for (let time = 0; time < 3; time += 1) expect(silent.reader.peekMacContext()).toBeNull();
  expect(silent.woken).toEqual(['AXEnhancedUserInterface', 'AXManualAccessibility']);
  vi.advanceTimersByTime(3000);
  silent.reader.peekMacContext();
  expect(silent.woken).toHaveLength(4);
  expect(silent.unreleased()).toBe(0);

  const slow = fakeAx(FIELD, { systemCode: CANNOT_COMPLETE });
  expect(slow.reader.peekMacContext()?.value).toBe(FIELD.AXValue);
});
