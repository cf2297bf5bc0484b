/** What the stand-ins for Electron need of Windows. */
import koffi from 'koffi';

const library = koffi.load('user32.dll');

export const user32 = {
  createWindow: library.func(
    'void * __stdcall CreateWindowExW(uint32_t extended, str16 className, str16 name, uint32_t style, int x, int y, int width, int height, void *parent, void *menu, void *instance, void *data)',
  ),
  showWindow: library.func('int __stdcall ShowWindow(void *window, int how)'),
  isVisible: library.func('int __stdcall IsWindowVisible(void *window)'),
  setForeground: library.func('int __stdcall SetForegroundWindow(void *window)'),
  foreground: library.func('void * __stdcall GetForegroundWindow()'),
  setFocus: library.func('void * __stdcall SetFocus(void *window)'),
  place: library.func(
    'int __stdcall SetWindowPos(void *window, intptr_t after, int x, int y, int width, int height, uint32_t flags)',
  ),
  findWindow: library.func('void * __stdcall FindWindowW(str16 className, str16 name)'),
  findChild: library.func(
    'void * __stdcall FindWindowExW(void *parent, void *after, str16 className, str16 name)',
  ),
  sendText: library.func(
    'intptr_t __stdcall SendMessageW(void *window, uint32_t message, uintptr_t what, void *text)',
  ),
  peekMessage: library.func(
    'int __stdcall PeekMessageW(void *message, void *window, uint32_t first, uint32_t last, uint32_t remove)',
  ),
  translate: library.func('int __stdcall TranslateMessage(void *message)'),
  dispatch: library.func('intptr_t __stdcall DispatchMessageW(void *message)'),
  registerHotKey: library.func(
    'int __stdcall RegisterHotKey(void *window, int id, uint32_t modifiers, uint32_t key)',
  ),
  unregisterHotKey: library.func('int __stdcall UnregisterHotKey(void *window, int id)'),
  openClipboard: library.func('int __stdcall OpenClipboard(void *window)'),
  emptyClipboard: library.func('int __stdcall EmptyClipboard()'),
  clipboardData: library.func('void * __stdcall GetClipboardData(uint32_t format)'),
  hasFormat: library.func('int __stdcall IsClipboardFormatAvailable(uint32_t format)'),
  formatNamed: library.func('uint32_t __stdcall RegisterClipboardFormatW(str16 name)'),
  closeClipboard: library.func('int __stdcall CloseClipboard()'),
};

const WM_GETTEXT = 0x0d;
const WM_SETTEXT = 0x0c;
const MOST_CHARACTERS = 60_000;

export const readText = (window: unknown): string => {
  const text = Buffer.alloc(MOST_CHARACTERS * 2);
  const length = Number(user32.sendText(window, WM_GETTEXT, MOST_CHARACTERS, text));
  return text.toString('utf16le', 0, length * 2);
};

export const writeText = (window: unknown, text: string): void => {
  user32.sendText(window, WM_SETTEXT, 0, Buffer.from(`${text}\0`, 'utf16le'));
};
