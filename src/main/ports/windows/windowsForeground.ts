import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import { INPUT_SIZE } from './windowsInputs.ts';

const log = logger('foregroundWindow');

/** An input event of the mouse, with no movement and no button. */
const NO_MOVEMENT = Buffer.alloc(INPUT_SIZE);

let send: (() => void) | undefined;

/**
 * Windows brings a window to the front only for the program that had the last input, and after a typed trigger that is
 * the application in which it was typed. Input that the program itself sends counts, also when nothing happens by it.
 */
export const earnForeground = (): void => {
  try {
    if (!send) {
      const sendInput = foreignFunctions()
        .load('user32.dll')
        .func('uint32_t __stdcall SendInput(uint32_t count, void *inputs, int size)');
      send = () => void sendInput(1, NO_MOVEMENT, INPUT_SIZE);
    }
    send();
  } catch (error) {
    send = () => {};
    log.info('a window may come up without the keyboard:', error);
  }
};
