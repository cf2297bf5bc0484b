import { execFile } from 'node:child_process';

const TIMEOUT_MS = 4000;

export interface CommandResult {
  /** 0 on success; a name such as "ENOENT" when the program isn't there. */
  code: number | string;
  stdout: string;
  stderr: string;
}

/** Never fails, and no shell reads the arguments. */
export const runHarnessCommand = (
  program: string,
  args: string[],
  timeout = TIMEOUT_MS,
): Promise<CommandResult> =>
  new Promise((resolve) => {
    try {
      execFile(program, args, { timeout, windowsHide: true }, (error, stdout, stderr) =>
        resolve({ code: error ? (error.code ?? 1) : 0, stdout, stderr }),
      );
    } catch (error) {
      resolve({ code: 1, stdout: '', stderr: error instanceof Error ? error.message : String(error) });
    }
  });
