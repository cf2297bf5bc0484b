/** One running program for each user-data folder; later starts hand their arguments over to the first. */
import { closeSync, mkdirSync, openSync, rmSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { join } from 'node:path';
import koffi from 'koffi';

/** Held by an open file: the system lets go of it however the process ends. */
const EXCLUSIVE_NOW = 2 | 4;
const flock = koffi.load(null).func('int flock(int file, int operation)');

export interface SecondStart {
  argv: string[];
  workingDirectory: string;
  additionalData: unknown;
}

export const instanceLock = (folder: string, onSecondStart: (start: SecondStart) => void) => {
  let file: number | undefined;
  let server: Server | undefined;
  let handedOver: Promise<void> | undefined;

  // A path through the open folder is short enough for a socket, wherever the folder is.
  const withSocketPath = <T>(use: (path: string) => T) => {
    const directory = openSync(folder, 'r');
    const done = () => closeSync(directory);
    return { result: use(`/proc/self/fd/${directory}/instance`), done };
  };

  const listen = () => {
    rmSync(join(folder, 'instance'), { force: true });
    server = createServer((socket) => {
      let text = '';
      socket.setEncoding('utf8').on('data', (part: string) => {
        text += part;
      });
      socket.on('error', () => {});
      socket.on('end', () => {
        try {
          onSecondStart(JSON.parse(text) as SecondStart);
        } catch (error) {
          console.warn('[desktop] a second start said nothing that can be read:', error);
        }
        socket.end();
      });
    });
    const { done } = withSocketPath((path) => server!.listen({ path, readableAll: false }));
    server.once('listening', done);
    server.once('error', done);
    server.unref();
  };

  const handOver = (additionalData: unknown) =>
    new Promise<void>((resolve) => {
      const { result: socket, done } = withSocketPath((path) => connect({ path, allowHalfOpen: true }));
      const start: SecondStart = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
      // Once it is written the first one will read it, however busy it is now.
      socket.end(JSON.stringify(start), () => setTimeout(() => socket.destroy(), 1000).unref());
      // The first one may be on its way out: then there is nobody to tell.
      socket.on('error', () => {});
      socket.once('close', () => {
        done();
        resolve();
      });
      socket.resume();
    });

  return {
    isHeld: () => file !== undefined,
    take(additionalData?: unknown): boolean {
      if (file !== undefined) return true;
      mkdirSync(folder, { recursive: true });
      const opened = openSync(join(folder, 'instance.lock'), 'w', 0o600);
      if (flock(opened, EXCLUSIVE_NOW) !== 0) {
        closeSync(opened);
        handedOver ??= handOver(additionalData);
        return false;
      }
      file = opened;
      listen();
      return true;
    },
    release() {
      if (file === undefined) return;
      server?.close();
      closeSync(file);
      file = undefined;
    },
    /** Settles when the first program has heard of this start. */
    handedOver: () => handedOver,
  };
};
