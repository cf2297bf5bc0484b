/** The file through which Linux desktops start the program at login. */

const NAME_LINE = 'Name=Tandrivel Raradi';
/** An AppImage runs from a folder that is another one at each start. */
const MOUNTED = /^Exec=\/tmp\/\.mount_[^\s/]+\/\S+ --hidden$/;

/** In quotes, as the desktops read them: what a shell would take for more than text stands behind backslashes. */
const quoted = (word: string): string =>
  `"${word.replace(/[\\"`$]/g, (sign) => (sign === '\\' ? '\\\\\\\\' : `\\\\${sign}`)).replaceAll('%', '%%')}"`;

const execLine = (command: readonly string[]) => `Exec=${command.map(quoted).join(' ')} --hidden`;

/** `command`: the program, and what its start needs. */
export const autostartEntry = (command: readonly string[]): string =>
  [
    '[Desktop Entry]',
    'Type=Application',
    NAME_LINE,
    execLine(command),
    'Icon=tandrivel',
    'Comment=Tandrivel Raradi — text expander with AI',
    'X-GNOME-Autostart-enabled=true',
    'Hidden=false',
    '',
  ].join('\n');

/** The entry with the program's present place; null when it is another program's, or needs no change. */
export const repairedEntry = (entry: string, executable: string): string | null => {
  const lines = entry.split('\n');
  const isOurs = lines.some((line) => line.replace(/\r$/, '') === NAME_LINE);
  const at = lines.findIndex((line) => line.startsWith('Exec='));
  if (!isOurs || at < 0) return null;
  const written = lines[at]!;
  const line = written.replace(/\r$/, '');
  const wanted = execLine([executable]);
  if (line === wanted || (line !== `Exec=${executable} --hidden` && !MOUNTED.test(line))) return null;
  lines[at] = wanted + written.slice(line.length);
  return lines.join('\n');
};
