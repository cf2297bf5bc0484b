/**
 * Holds the user's keys back and gives them back. A thread of its own: Windows asks it about every key while it holds
 * them, and it must answer at once, whatever the program is doing. It also ends each hold by itself.
 */
import { parentPort, workerData } from 'node:worker_threads';
import { foreignFunctions } from '../foreignFunctions.ts';
import { createHeldKeys, LET_GO } from './heldKeys.ts';
import { INPUT_SIZE, inputRecords } from './windowsInputs.ts';

/** The keyboard is free again after that, come what may. */
const LONGEST_MS = 1000;

/** Others that hook the keyboard may keep some. */
const GIVES_BACK_WITHIN_MS = 300;
const ARRIVED = LET_GO + 1;
/** Marks the keys that are given back, among those that other programs send. */
const GIVEN_BACK = 0x7a71;
type HookRecord = [virtualKey: number, scanCode: number, flags: number, time: number, mark: number];

const WM_TIMER = 0x113;
const MSG_SIZE = 48;
const WH_KEYBOARD_LL = 13;
const koffi = foreignFunctions();
const user32 = koffi.load('user32.dll');
const kernel32 = koffi.load('kernel32.dll');
const procedureType = koffi.proto(
  'intptr_t __stdcall LowLevelKeyboardProc(int code, uintptr_t what, void *key)',
);
const setHook = user32.func('SetWindowsHookExW', 'void *', [
  'int',
  koffi.pointer(procedureType),
  'void *',
  'uint32_t',
]);
const unhook = user32.func('int __stdcall UnhookWindowsHookEx(void *hook)');
const callNext = user32.func(
  'intptr_t __stdcall CallNextHookEx(void *hook, int code, uintptr_t what, void *key)',
);
const getMessage = user32.func(
  'int __stdcall GetMessageW(void *message, void *window, uint32_t first, uint32_t last)',
);
const peekMessage = user32.func(
  'int __stdcall PeekMessageW(void *message, void *window, uint32_t first, uint32_t last, uint32_t remove)',
);
const setTimer = user32.func(
  'uintptr_t __stdcall SetTimer(void *window, uintptr_t id, uint32_t ms, void *procedure)',
);
const killTimer = user32.func('int __stdcall KillTimer(void *window, uintptr_t id)');
const sendInput = user32.func('uint32_t __stdcall SendInput(uint32_t count, void *inputs, int size)');
const ownModule = kernel32.func('void * __stdcall GetModuleHandleW(void *name)')(null);
const threadId = kernel32.func('uint32_t __stdcall GetCurrentThreadId()');
const postToThread = user32.func(
  'int __stdcall PostThreadMessageW(uint32_t thread, uint32_t message, uintptr_t what, intptr_t value)',
);

/** The number of the hold that the program wants now. */
const wanted: Int32Array = workerData;
const thread = threadId();
const keys = createHeldKeys();
const message = Buffer.alloc(MSG_SIZE);
let isHeld = false;
/** How many keys were given back and have not passed this thread yet. */
let underway = 0;

const procedure = koffi.register((code: number, what: number, key: unknown) => {
  if (code !== 0 || !isHeld) return callNext(null, code, what, key);
  const [virtualKey, scanCode, flags, , mark] = koffi.decode(key, 'uint32_t', 5) as HookRecord;
  if (keys.take({ virtualKey, scanCode, flags })) return 1;
  const answer = callNext(null, code, what, key);
  if (mark === GIVEN_BACK) {
    underway -= 1;
    if (underway === 0) postToThread(thread, ARRIVED, 0, 0);
  }
  return answer;
}, koffi.pointer(procedureType));

/** Presses them from another thread, since this one is asked about each of them. False: nothing is left. */
const giveBack = () => {
  const inputs = keys.giveBack();
  underway = inputs.length;
  if (underway > 0) sendInput.async(underway, inputRecords(inputs, GIVEN_BACK), INPUT_SIZE, () => {});
  return underway > 0;
};

const hold = () => {
  const hook = setHook(WH_KEYBOARD_LL, procedure, ownModule, 0);
  if (!hook) return;
  isHeld = true;
  let timer = setTimer(null, 0, LONGEST_MS, null);
  let isEnding = false;
  while (getMessage(message, null, 0, 0) > 0) {
    const kind = message.readUInt32LE(8);
    // What the user typed while the others were given back comes behind them.
    if (kind === ARRIVED && !giveBack()) break;
    if (kind === WM_TIMER && isEnding) break;
    if ((kind === LET_GO || kind === WM_TIMER) && !isEnding) {
      isEnding = true;
      killTimer(null, timer);
      timer = setTimer(null, 0, GIVES_BACK_WITHIN_MS, null);
      if (!giveBack()) break;
    }
  }
  killTimer(null, timer);
  isHeld = false;
  unhook(hook);
  const rest = keys.giveBack();
  if (rest.length > 0) sendInput(rest.length, inputRecords(rest), INPUT_SIZE);
};

// From then on the thread has a queue, and can be spoken to while it holds keys.
peekMessage(message, null, 0, 0, 0);
parentPort?.on('message', (number: number) => {
  // Meant for the hold before, which had ended by itself.
  while (peekMessage(message, null, 0, 0, 1));
  // A busy computer may come here when everything is over.
  if (Atomics.load(wanted, 0) === number) hold();
});
parentPort?.postMessage(thread);
