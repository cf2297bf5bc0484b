import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { InputMethod } from '#main/ports/inputMethod.ts';
import type { CjkLanguage } from './scripts.ts';

const TIMEOUT_MS = 400;
const FRESH_MS = 1000;
/** Starting a process holds up this one for some milliseconds. The question comes when a snippet is about to fire. */
const ASK_AFTER_MS = 500;

const ENGINES: [RegExp, CjkLanguage][] = [
  [/hangul|korean|kime|nimf/, 'ko'],
  [/mozc|anthy|kkc|skk|japanese/, 'ja'],
  [/pinyin|rime|chewing|cangjie|wubi|wbx|zhuyin|bopomofo|quick|shuangpin|chinese/, 'zh'],
];

const languageOfEngine = (output: string): CjkLanguage | null =>
  ENGINES.find(([pattern]) => pattern.test(output.toLowerCase()))?.[1] ?? null;

/** Fcitx 4 is the one that has to be asked. Answers the name of its engine: empty on any failure. */
export type AskFcitx4 = () => Promise<string>;

const isInstalled = (command: string) =>
  (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, command)));

const askFcitx4: AskFcitx4 = () =>
  new Promise<string>((resolve) => {
    // Looking for it takes far less time than failing to start it.
    if (!isInstalled('fcitx-remote')) return resolve('');
    execFile('fcitx-remote', ['-n'], { timeout: TIMEOUT_MS, encoding: 'utf8' }, (error, output) =>
      resolve(error ? '' : output.trim()),
    );
    // Without memory for another process the call throws at once.
  }).catch(() => '');

/** Answers which language the desktop's input method composes. It never waits: a later question gets the answer. */
export const linuxInputMethod = (
  env: NodeJS.ProcessEnv,
  heard?: Pick<InputMethod, 'engine'>,
  ask = askFcitx4,
): (() => CjkLanguage | null) => {
  const names = [env.GTK_IM_MODULE, env.QT_IM_MODULE, env.XMODIFIERS].join(' ').toLowerCase();
  if (/\b(kime|nimf)\b/.test(names)) return () => 'ko';
  if (/\bhime\b/.test(names)) return () => 'zh';

  let known: { language: CjkLanguage | null; at: number } | null = null;
  let asking = false;
  const learn = async () => {
    known = { language: languageOfEngine(await ask()), at: Date.now() };
    asking = false;
  };

  return () => {
    const engine = heard?.engine() ?? null;
    if (engine !== null) return languageOfEngine(engine);
    if (!names.includes('fcitx')) return null;
    const isFresh = known && Date.now() - known.at < FRESH_MS;
    if (!isFresh && !asking) {
      asking = true;
      setTimeout(learn, ASK_AFTER_MS).unref();
    }
    return known?.language ?? null;
  };
};
