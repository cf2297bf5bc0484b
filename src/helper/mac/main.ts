/** The native helper of macOS: tells the program of the chord that is held to speak. */
import { isMainThread, Worker } from 'node:worker_threads';
import koffi from 'koffi';
import { postMacKeys } from '#main/ports/mac/keySenderMac.ts';
import { createChordHelper } from '../chordHelper.ts';
import { fail, followCommands, send, sendReady } from '../mainProcess.ts';
import { type KeyboardNews, waitForKeys } from './keyboardThread.ts';
import { MODIFIERS } from './tapEvent.ts';

const FRAMEWORKS = '/System/Library/Frameworks';
const HARDWARE_STATE = 1;

/** The program starts this helper again once the user has given the permission. */
const needsPermission = () => {
  process.stderr.write('permission_required\n');
  process.exit(1);
};

const start = () => {
  const isTrusted = koffi
    .load(`${FRAMEWORKS}/ApplicationServices.framework/ApplicationServices`)
    .func('bool AXIsProcessTrusted()');
  // A tap that is made before the permission stays deaf after it.
  if (!isTrusted()) return needsPermission();
  const isDown = koffi
    .load(`${FRAMEWORKS}/CoreGraphics.framework/CoreGraphics`)
    .func('bool CGEventSourceKeyState(int32_t state, uint16_t key)');
  const stop = koffi
    .load(`${FRAMEWORKS}/CoreFoundation.framework/CoreFoundation`)
    .func('void CFRunLoopStop(uintptr_t loop)');
  const helper = createChordHelper({
    modifiers: MODIFIERS,
    send,
    isDown: (key) => isDown(HARDWARE_STATE, key),
    release: (keys) => postMacKeys(keys.map((keycode) => ({ keycode, pressed: false, flags: 0 }))),
  });

  const thread = new Worker(process.argv[1]!);
  thread.on('error', fail);
  thread.on('message', (news: KeyboardNews) => {
    if ('refused' in news) needsPermission();
    else if ('runLoop' in news) {
      // The thread waits inside the system, and the process would wait for it.
      process.once('exit', () => stop(news.runLoop));
      sendReady();
    } else helper.hear(news);
  });
  followCommands(helper.commands);
};

if (isMainThread) start();
else waitForKeys();
