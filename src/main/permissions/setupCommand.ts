/** The setup as a command for a terminal, for sessions that can't ask for a password. */
import { existsSync } from 'node:fs';

const SUDO = ['/usr/bin/sudo', '/bin/sudo', '/run/wrappers/bin/sudo', '/usr/local/bin/sudo'];

export const sudoAvailable = (paths: readonly string[] = SUDO): boolean =>
  paths.some((path) => existsSync(path));

const quoted = (text: string) => `'${text.replaceAll("'", () => `'\\''`)}'`;

/** With the script's own text, as for the desktop's question: its file could be changed meanwhile. */
export const terminalGrantCommand = (
  script: string,
  user: string,
  { sudoAvailable: hasSudo = sudoAvailable() }: { sudoAvailable?: boolean } = {},
): string => {
  const command = `sh -c ${quoted(script)} sh ${quoted(user)}`;
  return hasSudo ? `sudo ${command}` : `su -c ${quoted(command)}`;
};
