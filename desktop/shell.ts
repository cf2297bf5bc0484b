import { spawn } from 'node:child_process';
import type { Shell } from 'electron';

const open = (what: string) =>
  new Promise<void>((resolve, reject) => {
    const child = spawn('xdg-open', [what], { detached: true, stdio: 'ignore' });
    child.once('error', reject);
    child.once('spawn', () => {
      child.unref();
      resolve();
    });
  });

export const shell = {
  openExternal: (url: string) => open(url),
  openPath: (path: string) =>
    open(path).then(
      () => '',
      (error: Error) => error.message,
    ),
  showItemInFolder: (path: string) => void open(path.slice(0, path.lastIndexOf('/') + 1)).catch(() => {}),
  beep() {},
} satisfies Partial<Shell>;
