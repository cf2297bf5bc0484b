/** The line to the program: commands come in, one a line, and events go out as JSON. */
import { createInterface } from 'node:readline';
import type { Send } from './chords.ts';

export type Commands = Record<string, (...words: string[]) => void>;

export const send: Send = (eventType, fields) => {
  process.stdout.write(`${JSON.stringify({ eventType, ...fields })}\n`);
};

/** Words that no command has are ignored: the program may be newer than its helper. */
export const followCommands = (commands: Commands): void => {
  const lines = createInterface({ input: process.stdin });
  lines.on('line', (line) => {
    const [verb = '', ...words] = line.trim().split(' ');
    if (Object.hasOwn(commands, verb)) commands[verb]!(...words);
  });
  // The program is gone, however it ended: its helper goes too.
  lines.once('close', () => process.exit(0));
  process.stdout.once('error', () => process.exit(0));
};

let isReady = false;

export const sendReady = (): void => {
  isReady = true;
  send('ready');
};

/** The program starts a new helper when this one ends. */
export const fail = (error: unknown): never => {
  const message = error instanceof Error ? error.message : String(error);
  process.stderr.write(`${message}\n`);
  if (!isReady) send('hook-install-failed', { error: message });
  process.exit(1);
};
