/** Puts texts on the clipboard of Windows that are there for one paste only: nothing that collects copies keeps them. */
import { pause } from '#shared/pause.ts';
import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('windowsClipboard');

export interface ClipboardTexts {
  text: string;
  html: string;
  rtf: string;
}

/** The calls to Windows, with plain answers. */
export interface WindowsClipboardCalls {
  /** False while another program has it open. */
  open(): boolean;
  empty(): boolean;
  /** Puts a format there, by its standard number or by name. */
  put(format: number | string, data: Buffer): boolean;
  close(): void;
}

const CF_UNICODETEXT = 13;
const NO = Buffer.alloc(4);
/** The clipboard's history, its copy in the cloud, and other programs of that kind look for these. */
const KEEP_OUT: [string, Buffer][] = [
  ['ExcludeClipboardContentFromMonitorProcessing', NO],
  ['CanIncludeInClipboardHistory', NO],
  ['CanUploadToCloudClipboard', NO],
];

const START = '<!--StartFragment-->';
const END = '<!--EndFragment-->';

/** HTML as Windows has it on its clipboard: behind a header that says at which bytes it begins and ends. */
export const clipboardHtml = (html: string): Buffer => {
  const isMarked = html.includes(START) && html.includes(END);
  const page = isMarked ? html : `<html>\r\n<body>\r\n${START}${html}${END}\r\n</body>\r\n</html>`;
  const header = (offsets: number[]) =>
    ['StartHTML', 'EndHTML', 'StartFragment', 'EndFragment'].reduce(
      (lines, name, at) => `${lines}${name}:${String(offsets[at]).padStart(10, '0')}\r\n`,
      'Version:0.9\r\n',
    );
  const begin = header([0, 0, 0, 0]).length;
  const offsetOf = (place: number) => begin + Buffer.byteLength(page.slice(0, place));
  const offsets = [
    begin,
    offsetOf(page.length),
    offsetOf(page.indexOf(START) + START.length),
    offsetOf(page.lastIndexOf(END)),
  ];
  return Buffer.from(`${header(offsets)}${page}\0`);
};

const formatsOf = ({ text, html, rtf }: ClipboardTexts): [number | string, Buffer][] => [
  // Clipboard histories look at once, so what keeps the text out of them comes first.
  ...KEEP_OUT,
  ...(text ? [[CF_UNICODETEXT, Buffer.from(`${text}\0`, 'utf16le')] as [number, Buffer]] : []),
  ...(html ? [['HTML Format', clipboardHtml(html)] as [string, Buffer]] : []),
  ...(rtf ? [['Rich Text Format', Buffer.from(`${rtf}\0`)] as [string, Buffer]] : []),
];

const OPEN_TRIES = 20;
const TRY_EVERY_MS = 5;

/**
 * Answers false when the texts are not there, or not whole: then they must be written in the ordinary way, which begins
 * by emptying the clipboard.
 */
export const passingClipboardWriter = (
  bind: () => WindowsClipboardCalls,
): ((texts: ClipboardTexts) => Promise<boolean>) => {
  let calls: WindowsClipboardCalls | null | undefined;
  let hasComplained = false;

  const write = async (texts: ClipboardTexts) => {
    calls ??= bind();
    for (let tries = 1; !calls.open(); tries += 1) {
      if (tries === OPEN_TRIES) throw new Error('another program has the clipboard open');
      await pause(TRY_EVERY_MS);
    }
    try {
      const isWhole = calls.empty() && formatsOf(texts).every(([format, data]) => calls!.put(format, data));
      if (!isWhole) throw new Error('Windows did not take the text');
    } finally {
      calls.close();
    }
  };

  return async (texts) => {
    try {
      await write(texts);
      return true;
    } catch (error) {
      if (!hasComplained) log.warn('snippets may stay in the history of the clipboard:', error);
      hasComplained = true;
      return false;
    }
  };
};

const GMEM_MOVEABLE = 2;

export const windowsClipboardCalls = (): WindowsClipboardCalls => {
  const { load } = foreignFunctions();
  const [user32, kernel32] = [load('user32.dll'), load('kernel32.dll')];
  const open = user32.func('int __stdcall OpenClipboard(void *window)');
  const empty = user32.func('int __stdcall EmptyClipboard()');
  const close = user32.func('int __stdcall CloseClipboard()');
  const setData = user32.func('void * __stdcall SetClipboardData(uint32_t format, void *memory)');
  const formatNamed = user32.func('uint32_t __stdcall RegisterClipboardFormatW(str16 name)');
  const allocate = kernel32.func('void * __stdcall GlobalAlloc(uint32_t flags, size_t size)');
  const lock = kernel32.func('void * __stdcall GlobalLock(void *memory)');
  const unlock = kernel32.func('int __stdcall GlobalUnlock(void *memory)');
  const free = kernel32.func('void * __stdcall GlobalFree(void *memory)');
  const copy = kernel32.func('void __stdcall RtlMoveMemory(void *to, void *from, size_t size)');
  return {
    // Without a window of ours as its owner: who copies next would have to wait for that.
    open: () => open(null) !== 0,
    empty: () => empty() !== 0,
    put(format, data) {
      const memory = allocate(GMEM_MOVEABLE, data.length);
      const place = memory && lock(memory);
      if (!place) return false;
      copy(place, data, data.length);
      unlock(memory);
      // Once it is set, the memory belongs to the system.
      if (setData(typeof format === 'string' ? formatNamed(format) : format, memory)) return true;
      free(memory);
      return false;
    },
    close: () => void close(),
  };
};
