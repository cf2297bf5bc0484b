import { logger } from '../../log.ts';
import { foreignFunctions } from '../foreignFunctions.ts';
import type { X11Display } from './x11Display.ts';
import { CLIENT_BITS } from './x11SelectionNews.ts';

const log = logger('x11Processes');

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
 * Whether two clients of the X server are one program: some ask for the clipboard on a connection of its own. The server
 * is asked, so never while the display is held. They count as two where it doesn't tell.
 */
export const x11Processes = (connection: X11Display): ((one: number, other: number) => boolean) => {
  let processOf: ReturnType<typeof bind> | undefined;
  return (one, other) => {
    if (one === other) return true;
    try {
      processOf ??= bind(connection);
    } catch (error) {
      log.info('each connection counts as a program of its own:', error);
      processOf = () => null;
    }
    const pid = processOf(one);
    return pid !== null && pid === processOf(other);
  };
};
