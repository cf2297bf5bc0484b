import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import type { Display } from './display.ts';

/** Answers the wall clock's milliseconds at which the next text has arrived whole. */
export interface GtkTextView {
  arrival(): Promise<number>;
  focus(): Promise<void>;
  stop(): Promise<void>;
}

export const openGtkTextView = async (display: Display, length: number): Promise<GtkTextView> => {
  const root = join(import.meta.dirname, '../..');
  const child = spawn(
    join(root, 'node_modules/.bin/node'),
    [join(import.meta.dirname, 'gtkTextViewHost.ts'), String(length)],
    { cwd: root, env: { ...display.env, NO_AT_BRIDGE: '1' }, stdio: ['ignore', 'pipe', 'inherit'] },
  );
  const lines = createInterface(child.stdout);
  await once(lines, 'line');
  return {
    arrival: async () => Number((await once(lines, 'line'))[0]),
    async focus() {
      await display.tool(
        'xdotool',
        'search',
        '--sync',
        '--name',
        'GTK text view',
        'windowactivate',
        '--sync',
      );
    },
    async stop() {
      const exit = once(child, 'exit');
      child.kill('SIGKILL');
      await exit;
    },
  };
};
