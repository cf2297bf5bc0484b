import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ScreenRect } from '#main/ports/foregroundWindow.ts';
import { type FakeElement, fakeAccessibleTree } from '../ports/linux/accessibleTree.fake.ts';
import { caretRectFromExtents } from './caretRectFromExtents.ts';
import { createLinuxFieldReader } from './contextEngineLinux.ts';

beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => vi.useRealTimers());

const rect = (x: number, y: number, width: number, height: number): ScreenRect => ({ x, y, width, height });
const WINDOW = rect(100, 100, 600, 400);

const FIELD: FakeElement = {
  focused: true,
  text: 'dear all',
  caret: 8,
  box: rect(110, 130, 500, 300),
  characters: { 7: rect(150, 140, 7, 16) },
  windowOffset: { x: 100, y: 100 },
};

const readerOf = (
  fields: Record<string, FakeElement>,
  { toolkit = 'gtk', tellsFocus = true, isEnabled = true } = {},
) => {
  const front = { pid: 7 as number | null, window: 1, title: '' };
  const windowPids = new Set<number>();
  const windowTitles: string[] = [];
  const applications = {
    ':1.1': { pid: 6, elements: {} },
    ':1.2': { pid: 7, toolkit, tellsFocus, elements: fields },
  };
  const fake = fakeAccessibleTree(applications);
  const reader = createLinuxFieldReader({
    tree: fake.tree,
    isEnabled,
    focusedWindow: () => front.window,
    focusedPid: () => front.pid,
    focusedTitle: () => front.title,
    windowPids: () => windowPids,
    windowTitles: () => windowTitles,
    focusedWindowRect: () => WINDOW,
    switchOnToolkitAccessibility: async () => 'ok',
  });
  return { ...fake, reader, front, windowPids, windowTitles };
};

test('the caret at the end of the text stands behind the last character', async () => {
  const { reader, calls } = readerOf({ '/field': FIELD });
  const [one, other] = await Promise.all([reader.readLinuxCaretRect(), reader.readLinuxCaretRect()]);
  expect(one).toEqual(rect(157, 140, 1, 16));
  expect(other).toEqual(one);
  expect(calls.filter((call) => call === 'applications')).toHaveLength(1);
  expect(await reader.readLinuxTextBeforeCaret(3)).toBe('all');
  expect(await reader.readLinuxContext()).toEqual({ paragraph: 'dear all', role: 'text' });
});

test('where the application does not tell, its active window is searched', async () => {
  const elements = { '/other': {}, '/window': { active: true }, '/field': { ...FIELD, in: '/window' } };
  const { reader, calls } = readerOf(elements, { tellsFocus: false });
  expect(await reader.readLinuxCaretRect()).not.toBeNull();
  expect(calls.indexOf('wake :1.2')).toBeLessThan(calls.indexOf('state'));
});

test('a sheet, which would build each of its cells, is never opened; the cell that is edited stands beside it', async () => {
  const elements: Record<string, FakeElement> = {
    '/window': { active: true },
    '/sheet': { in: '/window', focused: true, children: 2 ** 31 - 1 },
    '/cell': { ...FIELD, in: '/sheet' },
    '/menu': { in: '/window', showing: false },
    '/entry': { ...FIELD, in: '/menu' },
  };
  const { reader, calls } = readerOf(elements);
  expect(await reader.readLinuxCaretRect()).toBeNull();
  reader.noteFocusMoved();
  elements['/edited'] = { in: '/window' };
  elements['/paragraph'] = { ...FIELD, in: '/edited' };
  expect(await reader.readLinuxCaretRect()).not.toBeNull();
  expect(reader.linuxCaretElementKey()).toBe(':1.2/paragraph');
  expect(calls).not.toContain('focusedObjects');
});

test('the next field is looked for where the last one was', async () => {
  const first = { ...FIELD, in: '/text' };
  const second = { ...FIELD, in: '/text', focused: false };
  const elements: Record<string, FakeElement> = { '/pane': {}, '/text': { in: '/pane' } };
  for (let at = 0; at < 100; at += 1) elements[`/tool${at}`] = {};
  const { reader, calls } = readerOf({ ...elements, '/first': first, '/second': second });
  await reader.readLinuxCaretRect();
  const inAll = calls.length;
  Object.assign(first, { focused: false });
  Object.assign(second, { focused: true });
  await reader.readLinuxCaretRect();
  expect(reader.linuxCaretElementKey()).toBe(':1.2/second');
  expect(calls.length - inAll).toBeLessThan(inAll / 2);
});

test('the caret leads to the field of a page, however long the page is', async () => {
  const page = { role: 'document web', caretIn: '/section', children: 60_000 };
  const fields = { '/page': page, '/section': { caretIn: '/field' }, '/field': { ...FIELD, in: '/section' } };
  const { reader, calls } = readerOf(fields, { toolkit: 'Gecko' });
  expect(await reader.linuxFieldIsPassword()).toBe(false);
  Object.assign(fields['/field'], { role: 'password text' });
  expect(await reader.linuxFieldIsPassword()).toBe(true);
  expect(calls).not.toContain('focusedObjects');
});

test('a browser that takes too long to find its field is not asked again', async () => {
  const { reader, calls } = readerOf({ '/page': {} }, { toolkit: 'Gecko', tellsFocus: false });
  for (let time = 0; time < 4; time += 1) {
    reader.noteFocusMoved();
    await reader.readLinuxCaretRect();
  }
  expect(calls.filter((call) => call === 'focusedObjects')).toHaveLength(2);
});

test.each([
  ['a browser', FIELD, { toolkit: 'Chromium' }],
  ['a caret outside its window', { ...FIELD, box: undefined, characters: { 7: rect(900, 140, 7, 16) } }, {}],
  ['a window that takes itself for the screen', { ...FIELD, windowOffset: undefined }, {}],
])('%s is not believed about places, without a pause', async (_what, field, application) => {
  const { reader } = readerOf({ '/field': field as FakeElement }, application);
  for (let time = 0; time < 2; time += 1) {
    expect(await reader.readLinuxCaretRect()).toBeNull();
    expect(reader.lastLinuxCaretNullByPolicy()).toBe(true);
  }
});

test('the text of a browser, which lags behind, is no proof of what stands there', async () => {
  const { reader } = readerOf({ '/field': FIELD }, { toolkit: 'Chromium' });
  await reader.readLinuxCaretRect();
  expect(await reader.readLinuxTextBeforeCaret()).toBeNull();
});

test('a password field is known as one, at once after the keyboard has moved there', async () => {
  const name: FakeElement = { ...FIELD };
  const password: FakeElement = { ...FIELD, focused: false, role: 'password text' };
  const fields = { '/name': name, '/password': password };
  const { reader, front } = readerOf(fields, { toolkit: 'Chromium' });
  expect(await reader.linuxFieldIsPassword()).toBe(false);
  Object.assign(name, { focused: false });
  Object.assign(password, { focused: true });
  expect(await reader.linuxFieldIsPassword()).toBe(true);
  expect(await reader.readLinuxContext()).toBeNull();
  expect(await reader.readLinuxTextBeforeCaret()).toBeNull();

  // It still says that it has the focus.
  Object.assign(front, { pid: 6, window: 2 });
  expect(await reader.linuxFieldIsPassword()).toBeNull();
});

test('a field may tell only a moment later where it stands, but at once that it is one for passwords', async () => {
  const field: FakeElement = { focused: true, caret: 0, role: 'password text' };
  const { reader } = readerOf({ '/field': field });
  const caret = reader.readLinuxCaretRect();
  expect(await reader.linuxFieldIsPassword()).toBe(true);
  field.box = rect(110, 130, 500, 20);
  await vi.advanceTimersByTimeAsync(200);
  expect(await caret).toEqual(rect(110, 130, 1, 20));
});

test('a field of GTK 4 that hides its text is one for passwords', async () => {
  const field = { ...FIELD, role: 'text box', text: '' };
  const { reader } = readerOf({ '/field': field });
  expect(await reader.linuxFieldIsPassword()).toBe(true);
  field.text = 'dear all';
  expect(await reader.linuxFieldIsPassword()).toBe(false);
});

test('as long as only the page has the keyboard, nobody knows whether somebody types a password', async () => {
  const page = { focused: true, caret: -1, role: 'document web' };
  const { reader } = readerOf({ '/page': page }, { toolkit: 'Chromium' });
  expect(await reader.linuxFieldIsPassword()).toBeNull();
  page.caret = 0;
  expect(await reader.linuxFieldIsPassword()).toBe(false);
});

test('what is typed where no field tells of itself is not taken for that of another window', async () => {
  const elements: Record<string, FakeElement> = { '/window': {}, '/field': { ...FIELD, in: '/window' } };
  const { reader, front, windowPids } = readerOf(elements);
  expect(await reader.linuxFieldIsPassword()).toBe(false);

  // A terminal comes to the front, or a window that names no process; the field still says that it has the focus.
  windowPids.add(7);
  for (const pid of [99, null]) {
    Object.assign(front, { pid, window: front.window + 1 });
    expect(await reader.linuxFieldIsPassword()).toBeNull();
    expect(await reader.readLinuxCaretRect()).toBeNull();
  }

  // The window of a sandboxed program names a process that nobody else knows by this number.
  windowPids.clear();
  Object.assign(front, { pid: 2, window: 9 });
  expect(await reader.readLinuxCaretRect()).not.toBeNull();
  expect(await reader.linuxFieldIsPassword()).toBeNull();
  Object.assign(elements['/window']!, { active: true });
  expect(await reader.linuxFieldIsPassword()).toBe(false);
  Object.assign(elements['/field']!, { role: 'password text' });
  expect(await reader.linuxFieldIsPassword()).toBe(true);
});

test('a page that was left, by an address or for another tab, goes on calling its field focused', async () => {
  const left: Record<string, FakeElement> = {
    '/page': { role: 'document web', caretIn: '/field' },
    '/field': { ...FIELD, in: '/page' },
  };
  const elements: Record<string, FakeElement> = { ...left };
  const { reader } = readerOf(elements, { toolkit: 'Chromium' });
  expect(await reader.linuxFieldIsPassword()).toBe(false);
  left['/page']!.left = true;
  elements['/login'] = { role: 'document web', focused: true, caret: -1 };
  expect(await reader.linuxFieldIsPassword()).toBeNull();
  elements['/login']!.left = true;
  elements['/next'] = { role: 'document web', caretIn: '/password' };
  elements['/password'] = { ...FIELD, in: '/next', role: 'password text' };
  expect(await reader.linuxFieldIsPassword()).toBe(true);
});

test('of several windows of Chromium the one in front counts', async () => {
  const { reader, front } = readerOf(
    {
      '/one': { name: 'Letter' },
      '/two': { name: 'Sign in' },
      '/hidden': {},
      '/tip': { in: '/hidden', role: 'document web', focused: true, caret: -1 },
      '/letter': { in: '/one', role: 'document web' },
      '/field': { ...FIELD, in: '/letter' },
      '/login': { in: '/two', role: 'document web' },
      '/password': { ...FIELD, in: '/login', role: 'password text' },
      '/three': { name: 'Drawn' },
      '/drawing': { in: '/three', children: 60_000 },
      '/deep': { ...FIELD, in: '/drawing', role: 'password text' },
    },
    { toolkit: 'Chromium' },
  );
  const answers = [];
  for (const [window, title] of ['Letter', 'Sign in', 'Letter', 'Drawn', 'Unnamed'].entries()) {
    Object.assign(front, { window, title });
    answers.push(await reader.linuxFieldIsPassword());
  }
  expect(answers).toEqual([false, true, false, true, null]);
});

test('a password typed above a page, whose field goes on calling itself focused, is known as one', async () => {
  const letter: FakeElement = { name: 'Letter - Chromium' };
  const elements: Record<string, FakeElement> = {
    '/other': { name: 'Other - Chromium' },
    '/one': letter,
    '/letter': { in: '/one', role: 'document web' },
    '/field': { ...FIELD, in: '/letter' },
  };
  const { reader, front } = readerOf(elements, { toolkit: 'Chromium' });
  Object.assign(front, { title: 'Letter - Chromium' });
  expect(await reader.linuxFieldIsPassword()).toBe(false);
  // A dialog gives the window its own name, which stays.
  letter.name = 'Sign in';
  for (const above of ['/dialog', '/popup']) {
    elements[above] = { in: '/one' };
    elements['/password'] = { ...FIELD, in: above, role: 'password text' };
    expect(await reader.linuxFieldIsPassword()).toBe(true);
    delete elements[above];
    delete elements['/password'];
    expect(await reader.linuxFieldIsPassword()).toBe(false);
  }
});

test('between windows of Chromium with the same title nobody can tell, until a dialog or a new title does', async () => {
  const elements: Record<string, FakeElement> = {
    '/one': { name: 'Letter - Chromium' },
    '/field': { ...FIELD, in: '/one' },
    '/two': { name: 'Letter - Audio playing - Chromium' },
  };
  const { reader, front } = readerOf(elements, { toolkit: 'Chromium' });
  front.title = 'Letter - Chromium';
  expect(await reader.linuxFieldIsPassword()).toBeNull();
  front.title = 'Draft - Chromium';
  elements['/one']!.name = 'Draft - Part of group Mail - Chromium';
  expect(await reader.linuxFieldIsPassword()).toBe(false);
  Object.assign(front, { window: 2, title: 'Draft - Chromium' });
  elements['/two']!.name = 'Sign in';
  elements['/dialog'] = { in: '/two', active: true };
  elements['/password'] = { ...FIELD, in: '/dialog', role: 'password text' };
  expect(await reader.linuxFieldIsPassword()).toBe(true);
});

test('a window of Chromium is told from one whose title begins like its own, and from a new tab that is left open', async () => {
  const elements: Record<string, FakeElement> = {
    '/one': { name: 'GitHub - Issues - Chromium' },
    '/two': { name: 'GitHub - Chromium' },
    '/field': { ...FIELD, in: '/one' },
    '/password': { ...FIELD, in: '/two', role: 'password text' },
  };
  const { reader, front, windowTitles } = readerOf(elements, { toolkit: 'Chromium' });
  windowTitles.push('GitHub - Issues - Chromium', 'GitHub - Chromium');
  front.title = 'GitHub - Chromium';
  expect(await reader.linuxFieldIsPassword()).toBe(true);
  Object.assign(front, { window: 2, title: 'New Tab - Chromium' });
  elements['/one']!.name = 'New Tab - Chromium';
  // The new title comes a moment after the new name.
  elements['/two']!.name = 'Bank - Chromium';
  windowTitles.splice(0, 2, 'New Tab - Chromium', 'New Tab - Chromium');
  expect(await reader.linuxFieldIsPassword()).toBeNull();
  front.title = 'Bank - Chromium';
  windowTitles[1] = 'Bank - Chromium';
  expect(await reader.linuxFieldIsPassword()).toBe(true);
});

test('whoever changes windows while the field is looked for comes back to the right one', async () => {
  const { reader, front } = readerOf(
    {
      '/one': { name: 'Letter' },
      '/field': { ...FIELD, in: '/one' },
      '/two': { name: 'Sign in' },
      '/password': { ...FIELD, in: '/two', role: 'password text' },
    },
    { toolkit: 'Chromium' },
  );
  Object.assign(front, { window: 2, title: 'Sign in' });
  const asked = reader.linuxFieldIsPassword();
  Object.assign(front, { window: 1, title: 'Letter' });
  await asked;
  Object.assign(front, { window: 2, title: 'Sign in' });
  expect(await reader.linuxFieldIsPassword()).toBe(true);
});

test('a search without a find rests ever longer, until another application or field may have the keyboard', async () => {
  const field: FakeElement = { ...FIELD, focused: false };
  const { reader, calls, front } = readerOf({ '/field': field });
  const searches = async () => {
    const before = calls.length;
    await reader.readLinuxCaretRect();
    return calls.length > before;
  };
  expect(await searches()).toBe(true);
  vi.advanceTimersByTime(1900);
  expect(await searches()).toBe(false);
  vi.advanceTimersByTime(200);
  expect(await searches()).toBe(true);
  vi.advanceTimersByTime(2100);
  expect(await searches()).toBe(false);

  field.focused = true;
  reader.noteFocusMoved();
  expect(await reader.readLinuxCaretRect()).not.toBeNull();
  field.focused = false;
  await reader.readLinuxCaretRect();
  front.pid = 6;
  expect(await searches()).toBe(true);
});

test('switched off, it asks nothing', async () => {
  const { reader, calls } = readerOf({ '/field': FIELD }, { isEnabled: false });
  await reader.ensureLinuxA11yEnabled();
  const answers = [reader.readLinuxCaretRect(), reader.readLinuxContext(), reader.linuxFieldIsPassword()];
  expect(await Promise.all(answers)).toEqual([null, null, null]);
  expect(calls).toEqual([]);
});

test.each([
  ['the character at the caret', { at: rect(10, 10, 0, 16) }, rect(10, 10, 1, 16)],
  [
    'else the end of the one before',
    { at: rect(10, 10, 5, 300), before: rect(5, 10, 7, 16) },
    rect(12, 10, 1, 16),
  ],
  ['else the start of an empty field', { element: rect(10, 10, 300, 80) }, rect(10, 10, 1, 24)],
  [
    'not a character outside its field',
    { at: rect(500, 10, 5, 16), element: rect(10, 10, 30, 20) },
    rect(10, 10, 1, 20),
  ],
  ['nothing far outside of every screen', { at: rect(-40_000, 10, 5, 16) }, null],
])('the caret is at %s', (_what, extents, caret) => {
  expect(caretRectFromExtents({ at: null, before: null, element: null, ...extents })).toEqual(caret);
});
