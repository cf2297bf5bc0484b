/** The native helper of Windows: tells the program of the chord that is held to speak, and of changes of the session. */
import { isMainThread, Worker } from 'node:worker_threads';
import koffi from 'koffi';
import {
  INPUT_SIZE,
  inputRecords,
  KEYEVENTF_EXTENDEDKEY,
  KEYEVENTF_KEYUP,
} from '#main/ports/windows/windowsInputs.ts';
import { createChordHelper } from '../chordHelper.ts';
import { fail, followCommands, send, sendReady } from '../mainProcess.ts';
import { type KeyboardNews, waitForKeys } from './keyboardThread.ts';
import { MODIFIERS, UNASSIGNED, VK } from './rawKey.ts';

const WM_QUIT = 0x12;
const IS_DOWN = 0x8000;
/** Right Alt too. Without the mark Windows takes them for the left ones. */
const EXTENDED = new Set([VK.rightControl, 0xa5, VK.leftWindows, VK.rightWindows]);
const WINDOWS_KEYS = new Set([VK.leftWindows, VK.rightWindows]);

const start = () => {
  const user32 = koffi.load('user32.dll');
  const keyState = user32.func('int16_t __stdcall GetAsyncKeyState(int virtualKey)');
  const sendInput = user32.func('uint32_t __stdcall SendInput(uint32_t count, void *inputs, int size)');
  const postToThread = user32.func(
    'int __stdcall PostThreadMessageW(uint32_t thread, uint32_t message, uintptr_t what, intptr_t value)',
  );
  const press = (keys: readonly { key: number; down: boolean }[]) => {
    const inputs = keys.map(({ key, down }) => ({
      virtualKey: key,
      scanCode: 0,
      flags: (EXTENDED.has(key) ? KEYEVENTF_EXTENDEDKEY : 0) | (down ? 0 : KEYEVENTF_KEYUP),
    }));
    sendInput(inputs.length, inputRecords(inputs), INPUT_SIZE);
  };
  const tapUnassigned = [
    { key: UNASSIGNED, down: true },
    { key: UNASSIGNED, down: false },
  ];
  const helper = createChordHelper({
    modifiers: MODIFIERS,
    send,
    isDown: (key) => (keyState(key) & IS_DOWN) !== 0,
    release: (keys) =>
      press([
        ...(keys.some((key) => WINDOWS_KEYS.has(key)) ? tapUnassigned : []),
        ...keys.map((key) => ({ key, down: false })),
      ]),
    onSpeak: () => press(tapUnassigned),
  });

  const thread = new Worker(process.argv[1]!);
  thread.on('error', fail);
  thread.on('message', (news: KeyboardNews) => {
    if ('failed' in news) fail(new Error(news.failed));
    else if ('thread' in news) {
      // The thread waits inside the system, and the process would wait for it.
      process.once('exit', () => postToThread(news.thread, WM_QUIT, 0, 0));
      sendReady();
    } else helper.hear(news);
  });
  followCommands(helper.commands);
};

if (isMainThread) start();
else waitForKeys();
