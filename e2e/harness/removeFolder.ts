import { rmSync } from 'node:fs';

/** What a program has used until now: its browser's last process may still be writing there. */
export const removeFolder = (folder: string): void =>
  rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
