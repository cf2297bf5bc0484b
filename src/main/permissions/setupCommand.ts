/** The setup as a command for a terminal, for sessions that can't ask for a password. */
import { existsSync } from 'node:fs';

const SUDO = ['/usr/bin/sudo', '/bin/sudo', '/run/wrappers/bin/sudo', '/usr/local/bin/sudo'];

export const sudoAvailable = (paths: readonly string[] = SUDO): boolean =>
  paths.some((path) => existsSync(path));

const quoted = (text: string) => `"${text.replaceAll(/["\\$`]/g, (sign) => `\\${sign}`)}"`;

export const terminalGrantCommand = (
  script: string,
  user: string,
  { sudoAvailable: hasSudo = sudoAvailable() }: { sudoAvailable?: boolean } = {},
): string => {
  const command = `sh ${quoted(script)} ${quoted(user)}`;
  return hasSudo ? `sudo ${command}` : `su -c '${command.replaceAll("'", () => `'\\''`)}'`;
};
