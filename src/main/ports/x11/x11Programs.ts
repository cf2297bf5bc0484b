import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';
import { CLIENT_BITS } from './x11SelectionNews.ts';

const log = logger('x11Programs');

const PROCESS_ID = 2;

const bind = ({ display }: X11Display) => {
  const xres = foreignFunctions().load('libXRes.so.1');
  const query = xres.func(
    'int XResQueryClientIds(void *display, long count, void *specs, void *answers, void *ids)',
  );
  const pidOf = xres.func('int XResGetClientPid(void *id)');
  const free = xres.func('void XResClientIdsDestroy(long count, void *ids)');
  const [spec, answers, ids] = [Buffer.alloc(16), Buffer.alloc(8), Buffer.alloc(8)];
  return (client: number): number | null => {
    spec.writeBigUInt64LE(BigInt(client) << BigInt(CLIENT_BITS));
    spec.writeUInt32LE(PROCESS_ID, 8);
    if (query(display, 1, spec, answers, ids) !== 0) return null;
    const [count, first] = [answers.readBigInt64LE(), ids.readBigUInt64LE()];
    const pid: number = count > 0 ? pidOf(first) : 0;
    free(count, first);
    return pid > 0 ? pid : null;
  };
};

/**
 * Whether two clients of the X server are one program: some ask for the clipboard on a connection of its own. Null where
 * the server doesn't tell. Never to be asked while the display is held.
 */
export const x11Programs = (connection: X11Display): ((one: number, other: number) => boolean | null) => {
  let processOf: ReturnType<typeof bind> | undefined;
  return (one, other) => {
    if (one === other) return true;
    try {
      processOf ??= bind(connection);
    } catch (error) {
      log.info('nothing tells whose connections they are:', error);
      processOf = () => null;
    }
    const [program, otherProgram] = [processOf(one), processOf(other)];
    return program && otherProgram ? program === otherProgram : null;
  };
};
