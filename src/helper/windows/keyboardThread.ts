/**
 * The thread that Windows tells of the keys: it does nothing but wait for them. They come as the keyboard itself sends
 * them, so that no program can be slowed down by this one, nor hide a key from it.
 */
import { parentPort } from 'node:worker_threads';
import koffi from 'koffi';
import { keyOf } from './rawKey.ts';

/** What the thread tells. */
export type KeyboardNews =
  { thread: number } | { failed: string } | { key: number; down: boolean } | { session: number };

const MESSAGE_ONLY = -3;
const WINDOW_PROCEDURE = -4;
const WM_INPUT = 0xff;
const WM_WTSSESSION_CHANGE = 0x2b1;
const MSG_SIZE = 48;

const GENERIC_DESKTOP = 1;
const KEYBOARD = 6;
/** Also while another program has the keyboard. */
const RIDEV_INPUTSINK = 0x100;
const RAWINPUTDEVICE_SIZE = 16;
const RID_INPUT = 0x10000003;
const HEADER_SIZE = 24;

export const waitForKeys = (): void => {
  const tell = (news: KeyboardNews) => parentPort?.postMessage(news);
  const user32 = koffi.load('user32.dll');
  const createWindow = user32.func(
    'intptr_t __stdcall CreateWindowExW(uint32_t extended, str16 className, str16 name, uint32_t style, int x, int y, int width, int height, intptr_t parent, void *menu, void *instance, void *data)',
  );
  const getMessage = user32.func(
    'int __stdcall GetMessageW(void *message, intptr_t window, uint32_t first, uint32_t last)',
  );
  const dispatch = user32.func('intptr_t __stdcall DispatchMessageW(void *message)');
  const procedureType = koffi.proto(
    'intptr_t __stdcall WindowProcedure(intptr_t window, uint32_t message, uintptr_t what, intptr_t value)',
  );
  const setProcedure = user32.func('SetWindowLongPtrW', 'intptr_t', [
    'intptr_t',
    'int',
    koffi.pointer(procedureType),
  ]);
  const byDefault = user32.func(
    'intptr_t __stdcall DefWindowProcW(intptr_t window, uint32_t message, uintptr_t what, intptr_t value)',
  );
  const registerDevices = user32.func(
    'int __stdcall RegisterRawInputDevices(void *devices, uint32_t count, uint32_t size)',
  );
  const inputData = user32.func(
    'uint32_t __stdcall GetRawInputData(intptr_t input, uint32_t command, void *data, void *size, uint32_t headerSize)',
  );
  const threadId = koffi.load('kernel32.dll').func('uint32_t __stdcall GetCurrentThreadId()');

  const data = Buffer.alloc(64);
  const size = Buffer.alloc(4);
  const hear = (input: number) => {
    size.writeUInt32LE(data.length);
    if (inputData(input, RID_INPUT, data, size, HEADER_SIZE) > data.length) return;
    const news = keyOf(data.subarray(HEADER_SIZE));
    if (news) tell(news);
  };

  const window = createWindow(0, 'Message', null, 0, 0, 0, 0, 0, MESSAGE_ONLY, null, null, null);
  const procedure = koffi.register((of: number, message: number, what: number, value: number) => {
    if (message === WM_INPUT) hear(value);
    if (message === WM_WTSSESSION_CHANGE) tell({ session: what });
    return byDefault(of, message, what, value);
  }, koffi.pointer(procedureType));
  setProcedure(window, WINDOW_PROCEDURE, procedure);

  const device = Buffer.alloc(RAWINPUTDEVICE_SIZE);
  device.writeUInt16LE(GENERIC_DESKTOP, 0);
  device.writeUInt16LE(KEYBOARD, 2);
  device.writeUInt32LE(RIDEV_INPUTSINK, 4);
  device.writeBigInt64LE(BigInt(window), 8);
  if (!window || !registerDevices(device, 1, RAWINPUTDEVICE_SIZE)) {
    tell({ failed: 'Windows does not tell of keys' });
    return;
  }
  // Where a change of the session can't be told, the keys still are.
  koffi
    .load('wtsapi32.dll')
    .func('int __stdcall WTSRegisterSessionNotification(intptr_t window, uint32_t flags)')(window, 0);
  tell({ thread: threadId() });

  const message = Buffer.alloc(MSG_SIZE);
  while (getMessage(message, 0, 0, 0) > 0) dispatch(message);
};
