/** Why the program has started itself anew, as its own command line says. */
const REASON = '--a11y-relaunch-reason=';
const VIA = '--a11y-relaunch-via=';
const LENGTH = 40;

const readNote = (args: readonly string[], prefix: string): string | null => {
  const note = args.find((arg) => arg.startsWith(prefix))?.slice(prefix.length) ?? '';
  return note.replace(/[^a-z_]/g, '').slice(0, LENGTH) || null;
};

export const readRelaunchNotice = (args: readonly string[]) => ({
  relaunchedBecause: readNote(args, REASON),
  relaunchedVia: readNote(args, VIA),
});

export const relaunchArgs = (reason: string, via?: string): string[] => [
  '--a11y-relaunch',
  REASON + reason,
  ...(via ? [VIA + via] : []),
];
