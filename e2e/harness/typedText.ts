import { fork } from 'node:child_process';
import { join } from 'node:path';
import type { Display } from './display.ts';

/** A process of its own in which the matcher watches the display's keyboard. */
export interface TypedText {
  /** What the matcher takes for the text typed since the last Escape. */
  read(): Promise<string>;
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
    new Promise<string>((resolve) => child.once('message', (text) => resolve(String(text))));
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
