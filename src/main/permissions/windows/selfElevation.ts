/** Whether the program itself runs as administrator. */
import { execFile } from 'node:child_process';
import { INTEGRITY_HIGH, type ProcessIntegrity } from './processIntegrity.ts';

const PROBE_MS = 3000;
const ACCESS_DENIED = 5;

export const parseNetErrorCode = (text: string): number | null => {
  const [code] = /\d+/.exec(text) ?? [];
  return code === undefined ? null : Number(code);
};

/** Finds out by listing the sessions, which only administrators may. */
const askNet = (): Promise<boolean | null> =>
  new Promise((resolve) => {
    execFile('net', ['session'], { windowsHide: true, timeout: PROBE_MS }, (error, _output, problem) => {
      if (!error) resolve(true);
      else resolve(parseNetErrorCode(problem) === ACCESS_DENIED ? false : null);
    });
  });

interface Needs {
  platform: NodeJS.Platform;
  ownIntegrity: ProcessIntegrity['ownIntegrity'];
  probe?: () => Promise<boolean | null>;
}

export const createSelfElevation = ({ platform, ownIntegrity, probe = askNet }: Needs) => {
  const onWindows = platform === 'win32';
  let running: Promise<boolean | null> | undefined;
  let found: boolean | null = null;

  const byIntegrity = (): boolean | null => {
    const level = ownIntegrity();
    return level === null ? null : level >= INTEGRITY_HIGH;
  };
  /** Asks once a run, and only where the quick way doesn't tell. */
  const ask = () => {
    running ??= probe().then(
      (answer) => {
        found = answer;
        return answer;
      },
      () => null,
    );
    return running;
  };

  return {
    prewarm(): void {
      if (onWindows && byIntegrity() === null) void ask();
    },
    async get(): Promise<boolean | null> {
      return onWindows ? (byIntegrity() ?? ask()) : false;
    },
    /** What is known without waiting; null as long as nothing is. */
    cached(): boolean | null {
      if (!onWindows) return false;
      const known = byIntegrity();
      if (known === null) void ask();
      return known ?? found;
    },
  };
};
