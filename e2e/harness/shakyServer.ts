import { connect, createServer, type Server, type Socket } from 'node:net';

export type Reach = 'reachable' | 'refused' | 'hanging';

export interface ShakyServer {
  url: string;
  leadTo(port: number): void;
  be(reach: Reach): Promise<void>;
  /** How much each connection gets at most; a megabit has 125,000 bytes. */
  slowDown(bytesPerSecond: number): void;
  stop(): Promise<void>;
}

/** Stands between the program and its server, and cuts the line in the ways in which lines are cut. */
export const startShakyServer = async (): Promise<ShakyServer> => {
  let target = 0;
  const sockets = new Set<Socket>();
  let reach: Reach = 'reachable';
  let server: Server;
  let ownPort = 0;
  let bytesPerSecond = Number.POSITIVE_INFINITY;

  const answer = (line: Socket, socket: Socket) => {
    line.on('data', (chunk) => {
      socket.write(chunk);
      const tookMs = (chunk.length / bytesPerSecond) * 1000;
      if (tookMs < 1) return;
      line.pause();
      setTimeout(() => line.resume(), tookMs);
    });
    line.on('end', () => socket.end());
  };

  const listen = () =>
    new Promise<void>((resolve) => {
      server = createServer((socket) => {
        sockets.add(socket);
        socket.on('error', () => {}).on('close', () => sockets.delete(socket));
        if (reach === 'hanging') return;
        const line = connect(target, '127.0.0.1');
        line.on('error', () => socket.destroy()).on('close', () => socket.destroy());
        socket.on('close', () => line.destroy());
        socket.pipe(line);
        answer(line, socket);
      });
      server.listen(ownPort, '127.0.0.1', () => {
        ownPort = (server.address() as { port: number }).port;
        resolve();
      });
    });
  const close = () =>
    new Promise<void>((resolve) => {
      server.close(() => resolve());
      for (const socket of sockets) socket.destroy();
    });

  await listen();
  return {
    url: `http://127.0.0.1:${ownPort}`,
    leadTo(port) {
      target = port;
    },
    slowDown(next) {
      bytesPerSecond = next;
    },
    async be(next) {
      if (server.listening) await close();
      reach = next;
      if (next !== 'refused') await listen();
    },
    async stop() {
      if (server.listening) await close();
    },
  };
};
