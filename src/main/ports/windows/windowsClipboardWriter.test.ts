import { afterEach, expect, test, vi } from 'vitest';
import { clipboardHtml, passingClipboardWriter } from './windowsClipboardWriter.ts';

const electron = vi.hoisted(() => ({ written: [] as Record<string, unknown>[] }));
vi.mock('electron', () => ({
  ClipboardItem: class {
    constructor(parts: Record<string, unknown>) {
      Object.assign(this, parts);
    }
  },
  clipboard: {
    write: async ([item]: Record<string, unknown>[]) => void electron.written.push({ ...item }),
    readText: async () => '',
    selection: null,
  },
}));

afterEach(() => vi.unstubAllGlobals());

const TEXTS = { text: 'Kind regards', html: '<b>Kind</b> regards', rtf: '' };

const fakeClipboard = (refused?: number | string) => {
  const formats = new Map<number | string, Buffer>();
  const calls = {
    isOpen: false,
    busyTimes: 0,
    open() {
      if (calls.busyTimes > 0) {
        calls.busyTimes -= 1;
        return false;
      }
      calls.isOpen = true;
      return true;
    },
    empty: () => true,
    put(format: number | string, data: Buffer) {
      if (format === refused) return false;
      formats.set(format, data);
      return true;
    },
    close() {
      calls.isOpen = false;
    },
  };
  return { formats, calls, write: passingClipboardWriter(() => calls) };
};

test('a snippet asks to be kept out of what collects copies', async () => {
  const { formats, calls, write } = fakeClipboard();
  calls.busyTimes = 3;
  expect(await write(TEXTS)).toBe(true);
  expect(calls.isOpen).toBe(false);
  for (const name of [
    'ExcludeClipboardContentFromMonitorProcessing',
    'CanIncludeInClipboardHistory',
    'CanUploadToCloudClipboard',
  ])
    expect(formats.get(name)?.readUInt32LE()).toBe(0);
  expect(formats.get(13)?.toString('utf16le')).toBe('Kind regards\0');
  expect(formats.has('Rich Text Format')).toBe(false);
});

test.each(['CanUploadToCloudClipboard', 13, 'HTML Format'])(
  'whatever is refused, such as %s, is told, and the clipboard is free again',
  async (refused) => {
    const { calls, write } = fakeClipboard(refused);
    expect(await write(TEXTS)).toBe(false);
    expect(calls.isOpen).toBe(false);
  },
);

test('where Windows refuses, the whole snippet is pasted in the ordinary way', async () => {
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }));
  const { systemClipboard } = await import('../systemClipboard.ts');
  // There is no user32 here, which is as thorough a refusal as any.
  await systemClipboard.write({ text: 'one\ntwo', html: TEXTS.html }, 'inPassing');
  expect(electron.written).toEqual([{ 'text/plain': 'one\r\ntwo', 'text/html': TEXTS.html }]);
});

test.each(['<b>é</b>ü', '<html><body>x<!--StartFragment--><b>é</b>ü<!--EndFragment--></body></html>'])(
  'the header of HTML counts in bytes: %s',
  (html) => {
    const data = clipboardHtml(html);
    const offset = (name: string) => Number(new RegExp(`${name}:(\\d+)`).exec(data.toString())?.[1]);
    const part = (from: string, to: string) => data.subarray(offset(from), offset(to)).toString();
    expect(part('StartFragment', 'EndFragment')).toBe('<b>é</b>ü');
    expect(part('StartHTML', 'EndHTML')).toMatch(/^<html>.*<\/html>$/s);
  },
);
