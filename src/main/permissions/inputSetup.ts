/** Runs the setup script as root, behind the desktop's own question for the password. */
import { spawn } from 'node:child_process';
import type { InputSetupResult } from '#shared/records.ts';

const STDERR_COLLECTED = 4096;
const STDERR_TOLD = 200;
/** The question for the password was closed. */
const DISMISSED = 126;

const escaped = (text: string) => text.replaceAll(/[.*+?^${}()|[\]\\]/g, (sign) => `\\${sign}`);

const withoutUser = (text: string, user: string) =>
  user ? text.replaceAll(new RegExp(`(?<![\\w.-])${escaped(user)}(?![\\w.-])`, 'g'), () => '<user>') : text;

export const interpretPkexecExit = (code: number | null, stderr: string, user: string) => {
  const text = stderr.replaceAll(/\s+/g, ' ').trim();
  const unreadable = /permission denied|cannot open|no such file/i.test(text);
  return {
    ok: code === 0,
    declined: code === DISMISSED && !unreadable,
    unreadable,
    stderr: withoutUser(text, user).slice(0, STDERR_TOLD),
  };
};

type Outcome = Pick<InputSetupResult, 'ok' | 'declined' | 'code' | 'stderr' | 'unreadable'>;

/**
 * Root gets the script's text itself: a file could be another one by the time the password is there. The name is an
 * argument, which no shell reads as a command.
 */
export const runInputSetup = (script: string, user: string, prompt = 'pkexec'): Promise<Outcome> =>
  new Promise((resolve) => {
    const notStarted = () => resolve({ ok: false, declined: false, code: 'spawn_error' });
    try {
      const child = spawn(prompt, ['sh', '-c', script, 'sh', user], { stdio: ['ignore', 'ignore', 'pipe'] });
      let stderr = '';
      child.stderr.setEncoding('utf8').on('data', (text: string) => {
        if (stderr.length < STDERR_COLLECTED) stderr += text;
      });
      child.once('error', notStarted);
      child.once('close', (code) => resolve({ code, ...interpretPkexecExit(code, stderr, user) }));
    } catch {
      notStarted();
    }
  });
