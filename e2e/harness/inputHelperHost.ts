/** The helper that reads keyboards, on the devices of a folder: pipes to type into, and a file for what it types. */
import { appendFileSync, openSync } from 'node:fs';
import { join } from 'node:path';
import koffi from 'koffi';
import { startInputHelper } from '../../src/helper/input/inputHelper.ts';
import { followCommands, send, sendReady } from '../../src/helper/mainProcess.ts';

const folder = process.argv[2]!;
process.env.UV_THREADPOOL_SIZE = '16';
const endNow = koffi.load('libc.so.6').func('void _exit(int code)');
process.once('exit', (code) => endNow(code));

followCommands(
  startInputHelper({
    files: { folder: join(folder, 'input'), list: join(folder, 'devices'), seat: join(folder, 'seat') },
    openUinput: () => openSync(join(folder, 'uinput'), 'a'),
    grabDevice(_, on) {
      appendFileSync(join(folder, 'grabs'), on ? '1' : '0');
      return true;
    },
    readLights: () => 0,
    ignoreMoves() {},
    send,
    ready: sendReady,
  }),
);
