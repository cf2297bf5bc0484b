import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { CjkLanguage } from './scripts.ts';

const TIMEOUT_MS = 400;
const FRESH_MS = { framework: 1000, none: 5000 };
/** Starting a process holds up this one for some milliseconds. The question comes when a snippet is about to fire. */
const ASK_AFTER_MS = 500;

/** Each prints the name of the engine in use. */
const QUERIES = [
  { framework: 'ibus', command: 'ibus', args: ['engine'] },
  { framework: 'fcitx', command: 'fcitx5-remote', args: ['-n'] },
  { framework: 'fcitx', command: 'fcitx-remote', args: ['-n'] },
];

const ENGINES: [RegExp, CjkLanguage][] = [
  [/hangul|korean|kime|nimf/, 'ko'],
  [/mozc|anthy|kkc|skk|japanese/, 'ja'],
  [/pinyin|rime|chewing|cangjie|wubi|wbx|zhuyin|bopomofo|quick|shuangpin|chinese/, 'zh'],
];

const languageOfEngine = (output: string): CjkLanguage | null =>
  ENGINES.find(([pattern]) => pattern.test(output.toLowerCase()))?.[1] ?? null;

/** Answers the output: empty on any failure, null when there is no such command. */
export type RunCommand = (command: string, args: string[]) => Promise<string | null>;

const isInstalled = (command: string) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, command)));

const runCommand: RunCommand = (command, args) =>
  new Promise<string | null>((resolve) => {
    // Looking for it takes far less time than failing to start it.
    if (!isInstalled(command)) return resolve(null);
    execFile(command, args, { timeout: TIMEOUT_MS, encoding: 'utf8' }, (error, output) =>
      resolve(error ? (error.code === 'ENOENT' ? null : '') : output.trim()),
    );
    // Without memory for another process the call throws at once.
  }).catch(() => '');

/**
 * Answers which language the desktop's input method composes. It never waits: a question starts a look at it, and
 * a later one gets the answer.
 */
export const linuxInputMethod = (env: NodeJS.ProcessEnv, run = runCommand): (() => CjkLanguage | null) => {
  const names = [env.GTK_IM_MODULE, env.QT_IM_MODULE, env.XMODIFIERS].join(' ').toLowerCase();
  if (/\b(kime|nimf)\b/.test(names)) return () => 'ko';
  if (/\bhime\b/.test(names)) return () => 'zh';

  const framework = ['ibus', 'fcitx'].find((name) => names.includes(name));
  const preferred = framework ?? 'ibus';
  let queries = QUERIES.toSorted(
    (a, b) => Number(b.framework === preferred) - Number(a.framework === preferred),
  );
  let known: { language: CjkLanguage | null; at: number } | null = null;
  let asking = false;

  const ask = async () => {
    let output: string | null = null;
    for (const query of queries) {
      output = await run(query.command, query.args);
      if (output) break;
      if (output === null) queries = queries.filter((other) => other !== query);
    }
    known = { language: languageOfEngine(output ?? ''), at: Date.now() };
    asking = false;
  };

  return () => {
    const fresh = framework ? FRESH_MS.framework : FRESH_MS.none;
    const isFresh = known && Date.now() - known.at < fresh;
    if (!isFresh && !asking && queries.length > 0) {
      asking = true;
      setTimeout(ask, ASK_AFTER_MS).unref();
    }
    return known?.language ?? null;
  };
};
