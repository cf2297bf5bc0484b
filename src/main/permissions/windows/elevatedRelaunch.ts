/** The program starts itself anew as administrator: Windows asks the user, by way of PowerShell. */

export const ELEVATED_RELAUNCH_FLAG = '--elevated-relaunch';

const isRelaunchNote = (arg: string) => /^--(elevated|a11y)-relaunch($|[-=])/.test(arg);

/** What is installed needs nothing more than the note that it takes another process's place. */
export const relaunchArgsForElevation = (args: readonly string[], packaged: boolean): string[] => [
  ...(packaged ? [] : args.filter((arg) => !isRelaunchNote(arg))),
  ELEVATED_RELAUNCH_FLAG,
];

/** Writes an argument so that the usual parser of Windows command lines reads it back. */
export const windowsArgument = (text: string): string => {
  if (text !== '' && !/[\s"]/.test(text)) return text;
  const escaped = text.replace(/(\\*)"/g, '$1$1\\"').replace(/(\\+)$/, '$1$1');
  return `"${escaped}"`;
};

/** PowerShell takes typographic quotes for plain ones. */
export const psQuote = (text: string): string => `'${text.replace(/['\u2018-\u201b]/g, '$&$&')}'`;

interface Relaunch {
  execPath: string;
  /** After the executable. */
  argv: readonly string[];
  cwd: string;
  packaged: boolean;
}

export const elevatedRelaunchCommand = ({ execPath, argv, cwd, packaged }: Relaunch): string => {
  const args = relaunchArgsForElevation(argv, packaged).map((arg) => psQuote(windowsArgument(arg)));
  const command = `Start-Process -FilePath ${psQuote(execPath)} -Verb RunAs -ArgumentList @(${args.join(', ')})`;
  return packaged ? command : `${command} -WorkingDirectory ${psQuote(cwd)}`;
};
