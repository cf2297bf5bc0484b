import { type ChildProcess, execFile, spawn } from 'node:child_process';
import { promisify } from 'node:util';

const run = promisify(execFile);

export interface Display {
  /** Such as ":99". */
  name: string;
  /** What a program needs to open its windows there. */
  env: NodeJS.ProcessEnv;
  /** Runs a tool such as xdotool on this display and answers its output. */
  tool(program: string, ...args: string[]): Promise<string>;
  /** Takes a picture of the whole screen. */
  screenshot(pngPath: string): Promise<void>;
  stop(): Promise<void>;
}

const ended = (child: ChildProcess) =>
  child.exitCode !== null || child.signalCode !== null
    ? Promise.resolve()
    : new Promise<void>((resolve) => child.once('exit', () => resolve()));

interface Rectangle {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface Start {
  width?: number;
  height?: number;
  /** In place of one that fills the whole desktop. */
  monitors?: Rectangle[];
  /** Without a window manager: the test is one itself. */
  bare?: boolean;
}

/** A virtual display with a number of its own and a window manager, without which no window gets the focus. */
export const startDisplay = async (start: Start = {}): Promise<Display> => {
  const { monitors = [] } = start;
  const width = start.width ?? Math.max(1280, ...monitors.map((monitor) => monitor.x + monitor.width));
  const height = start.height ?? Math.max(800, ...monitors.map((monitor) => monitor.y + monitor.height));
  // -noreset: else the keyboard layout falls back to "us" whenever the last client leaves.
  const server = spawn(
    'Xvfb',
    ['-displayfd', '3', '-noreset', '-nolisten', 'tcp', '-screen', '0', `${width}x${height}x24`],
    { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] },
  );
  const name = await new Promise<string>((resolve, reject) => {
    server.once('error', reject);
    server.once('exit', (code) => reject(new Error(`Xvfb ended with ${code}`)));
    server.stdio[3]?.once('data', (data: Buffer) => resolve(`:${data.toString().trim()}`));
  });
  const env: NodeJS.ProcessEnv = { ...process.env, DISPLAY: name, XDG_SESSION_TYPE: 'x11' };
  delete env.WAYLAND_DISPLAY;

  const tool = async (program: string, ...args: string[]) =>
    (await run(program, args, { env, maxBuffer: 64 * 1024 * 1024 })).stdout;

  for (const [at, { x, y, width, height }] of monitors.entries()) {
    const place = `${width}/${width}x${height}/${height}+${x}+${y}`;
    // The server has one output, which the first one takes.
    await tool('xrandr', '--setmonitor', `monitor${at}`, place, at ? 'none' : 'screen');
  }

  const startManager = async () => {
    const manager = spawn('openbox', ['--sm-disable'], { env, stdio: 'ignore' });
    // The window manager says on the root window that it is there.
    for (let tries = 0; tries < 100; tries += 1) {
      const answer = await tool('xprop', '-root', '_NET_SUPPORTING_WM_CHECK').catch(() => '');
      if (answer.includes('window id')) break;
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
    // At the first simulated key the window manager claims its own keys anew; Alt+F4 pressed just then would be lost.
    await tool('xdotool', 'key', 'Shift_L');
    return manager;
  };
  const manager = start.bare ? undefined : await startManager();

  return {
    name,
    env,
    tool,
    async screenshot(pngPath) {
      await tool('import', '-window', 'root', pngPath);
    },
    async stop() {
      manager?.kill();
      server.kill();
      await Promise.all([manager && ended(manager), ended(server)]);
    },
  };
};
