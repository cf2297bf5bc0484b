import { spawn } from 'node:child_process';
import type { Display } from './display.ts';

/** A desktop's message bus, over which applications also tell about their fields. For what starts on the display later. */
export const startSessionBus = async (display: Display): Promise<{ stop(): Promise<void> }> => {
  const daemon = spawn('dbus-daemon', ['--session', '--print-address', '--nofork'], {
    env: { ...display.env, GSETTINGS_BACKEND: 'memory' },
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const address = await new Promise<string>((resolve, reject) => {
    daemon.once('error', reject);
    daemon.once('exit', (code) => reject(new Error(`The message bus ended with ${code}`)));
    daemon.stdout.once('data', (data: Buffer) => resolve(data.toString().trim()));
  });
  Object.assign(display.env, { DBUS_SESSION_BUS_ADDRESS: address, GSETTINGS_BACKEND: 'memory' });
  return {
    async stop() {
      const exit = new Promise((resolve) => daemon.once('exit', resolve));
      daemon.kill();
      await exit;
    },
  };
};
