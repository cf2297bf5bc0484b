import { execFile } from 'node:child_process';
import type { CjkLanguage } from './scripts.ts';

const TIMEOUT_MS = 400;
const FRESH_MS = { framework: 1000, none: 5000 };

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

/** Answers the output, or an empty text on any failure. */
export type RunCommand = (command: string, args: string[]) => Promise<string>;

const runCommand: RunCommand = (command, args) =>
  new Promise((resolve) => {
    execFile(command, args, { timeout: TIMEOUT_MS, encoding: 'utf8' }, (error, output) =>
      resolve(error ? '' : output.trim()),
    );
  });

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
  const queries = QUERIES.toSorted(
    (a, b) => Number(b.framework === preferred) - Number(a.framework === preferred),
  );
  let known: { language: CjkLanguage | null; at: number } | null = null;
  let asking = false;

  const ask = async () => {
    asking = true;
    let output = '';
    for (const { command, args } of queries) {
      output = await run(command, args);
      if (output) break;
    }
    known = { language: languageOfEngine(output), at: Date.now() };
    asking = false;
  };

  return () => {
    const fresh = framework ? FRESH_MS.framework : FRESH_MS.none;
    if (!asking && (!known || Date.now() - known.at >= fresh)) void ask();
    return known?.language ?? null;
  };
};
