import { fork } from 'node:child_process';
import { join } from 'node:path';
import type { Display } from './display.ts';

export interface Typed {
  /** What the matcher takes for the text typed since the last Escape. */
  text: string;
  /** How many keys it has heard so far, modifiers included. */
  keys: number;
}

/** A process of its own in which the matcher watches the display's keyboard. */
export interface TypedText {
  read(): Promise<Typed>;
  stop(): Promise<void>;
}

const root = join(import.meta.dirname, '../..');

export const watchTypedText = async (display: Display): Promise<TypedText> => {
  const child = fork(join(import.meta.dirname, 'typedTextHost.ts'), {
    cwd: root,
    env: display.env,
    execPath: join(root, 'node_modules/.bin/node'),
    execArgv: ['--import', './desktop/register.ts'],
  });
  const message = () =>
    new Promise<Typed>((resolve) => child.once('message', (typed) => resolve(typed as Typed)));
  await message();
  return {
    read() {
      const answer = message();
      child.send('read');
      return answer;
    },
    async stop() {
      const exit = new Promise((resolve) => child.once('exit', resolve));
      child.disconnect();
      await exit;
    },
  };
};
