import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

const run = promisify(execFile);
const ACCESSIBILITY = ['org.gnome.desktop.interface', 'toolkit-accessibility'];

const gsettings = async (...args: string[]): Promise<string | null> => {
  try {
    return (await run('gsettings', args, { timeout: 350 })).stdout.trim();
  } catch {
    return null;
  }
};

/** Whether GTK applications tell about their fields; answers what became of it, for the log. */
export const switchOnToolkitAccessibility = async (): Promise<'already' | 'ok' | 'fail' | 'n/a'> => {
  const now = await gsettings('get', ...ACCESSIBILITY);
  if (!now) return 'n/a';
  if (now === 'true') return 'already';
  return (await gsettings('set', ...ACCESSIBILITY, 'true')) === null ? 'fail' : 'ok';
};
