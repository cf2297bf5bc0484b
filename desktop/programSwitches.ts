/** The program's command line: its own switches and those that are meant for the browser. */

/** What the layer itself answers to; the browser must not see it. */
const OURS = ['--user-data-dir', '--remote-debugging-pipe', '--app'];

/** `installed.ts` says so; its command line names no script. */
export const isPackaged = (process as { resourcesPath?: string }).resourcesPath !== undefined;

const nameOf = (arg: string) => arg.split('=', 1)[0]!;

const added = new Map<string, string>();

const given = (name: string) => process.argv.find((arg) => nameOf(arg) === `--${name}`);

export const commandLine = {
  appendSwitch(name: string, value = '') {
    added.set(name, value);
  },
  appendArgument() {},
  hasSwitch: (name: string) => added.has(name) || given(name) !== undefined,
  getSwitchValue: (name: string) => added.get(name) ?? given(name)?.slice(name.length + 3) ?? '',
  removeSwitch(name: string) {
    added.delete(name);
  },
} satisfies Electron.CommandLine;

export const browserSwitches = (): string[] => [
  ...process.argv
    .slice(isPackaged ? 1 : 2)
    .filter((arg) => arg.startsWith('--') && !OURS.includes(nameOf(arg))),
  ...[...added].map(([name, value]) => (value ? `--${name}=${value}` : `--${name}`)),
];
