import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';

const log = logger('macTouches');

const HARDWARE_STATE = 1;
/** A press of the left or the right mouse button, and of a key that is no modifier. */
const KINDS = [1, 3, 10];

const bind = () =>
  foreignFunctions()
    .load('/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics')
    .func('uint32_t CGEventSourceCounterForEventType(int32_t state, uint32_t type)');

/** macOS itself counts the keys and clicks, without a hook or a permission. */
export const macTouches = (): (() => number) => {
  let count: ReturnType<typeof bind> | undefined;
  return () => {
    try {
      count ??= bind();
      return KINDS.reduce((sum, kind) => sum + Number(count!(HARDWARE_STATE, kind)), 0);
    } catch (error) {
      log.info('nobody tells whether the user has typed:', error);
      return 0;
    }
  };
};
