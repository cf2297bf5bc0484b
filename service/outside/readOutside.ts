import { chmodSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { notConfigured } from '../problem.ts';
import { type EntryName, entries, type OutsideSettings, type WrittenSettings } from './outsideSettings.ts';

export interface Outside {
  /** The settings of one entry, or nothing while it isn't set up. Read anew each time: no restart is needed. */
  find<Name extends EntryName>(name: Name): OutsideSettings[Name] | undefined;
  /** Whether somebody means to set it up, also while that has a mistake or can't be read. */
  isWritten(name: EntryName): boolean;
  /** As `find`, but refuses the call with a sentence that says what to put into which file. */
  need<Name extends EntryName>(name: Name): OutsideSettings[Name];
}

interface Source {
  dataDir: string;
  env?: Readonly<Record<string, string | undefined>>;
  /** Tests hand theirs over; the file and the environment then don't count. */
  given?: WrittenSettings | undefined;
}

export const LABELS: Record<EntryName, string> = {
  ai: 'AI',
  speech: 'Dictation',
  mail: 'Mail',
  google: 'Signing in with Google',
};

const variableFor = (entry: string, field: string) =>
  `ZQ_${entry}_${field.replace(/[A-Z]/g, (letter) => `_${letter}`)}`.toUpperCase();

const fieldsOf: Record<EntryName, readonly string[]> = {
  ai: Object.keys(entries.ai.in.shape),
  speech: Object.keys(entries.speech.shape),
  mail: Object.keys(entries.mail.shape),
  google: Object.keys(entries.google.shape),
};

/** It holds keys and passwords, and whoever wrote it with an editor rarely thinks of its rights. */
const closeToOthers = (file: string) => {
  if (process.platform !== 'win32' && statSync(file).mode & 0o077) chmodSync(file, 0o600);
};

const readFile = (file: string): Record<string, unknown> => {
  let text: string;
  try {
    closeToOthers(file);
    text = readFileSync(file, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
    throw new Error('can not be opened');
  }
  try {
    // Some editors begin a file with a mark for its encoding.
    const content: unknown = JSON.parse(text.replace(/^\uFEFF/, ''));
    if (content && typeof content === 'object') return content as Record<string, unknown>;
  } catch {
    // The parser's own message would quote the file, keys and all.
  }
  throw new Error('is not readable JSON');
};

export const createOutside = ({ dataDir, env = process.env, given }: Source): Outside => {
  const file = join(dataDir, 'outside.json');

  const written = (name: EntryName): object | undefined => {
    if (given) return given[name];
    const fromEnvironment = Object.fromEntries(
      fieldsOf[name].flatMap((field) => {
        const value = env[variableFor(name, field)];
        return value ? [[field, value]] : [];
      }),
    );
    const fromFile = readFile(file)[name];
    if (!fromFile && !Object.keys(fromEnvironment).length) return undefined;
    return { ...(fromFile as object | undefined), ...fromEnvironment };
  };

  const look = <Name extends EntryName>(
    name: Name,
  ): { settings: OutsideSettings[Name] } | { trouble: string } => {
    const label = LABELS[name];
    try {
      const entry = written(name);
      if (!entry) return { trouble: `${label} is not set up on this server: add "${name}" to ${file}.` };
      const result = entries[name].safeParse(entry);
      if (result.success) return { settings: result.data as OutsideSettings[Name] };
      const field = result.error.issues[0]!.path.join('.');
      return {
        trouble: `${label} is not set up: "${name}.${field}" in ${file} is missing or not valid.`,
      };
    } catch (error) {
      return { trouble: `${label} is not set up: ${file} ${(error as Error).message}.` };
    }
  };

  return {
    find: (name) => {
      const found = look(name);
      return 'settings' in found ? found.settings : undefined;
    },
    isWritten: (name) => {
      try {
        return written(name) !== undefined;
      } catch {
        return true;
      }
    },
    need: (name) => {
      const found = look(name);
      if ('trouble' in found) throw notConfigured(found.trouble);
      return found.settings;
    },
  };
};
