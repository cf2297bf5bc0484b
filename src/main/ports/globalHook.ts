import { createRequire } from 'node:module';
import type { UiohookKeyboardEvent } from 'uiohook-napi';
import type { KeyboardHook, LoadedHook } from './keyboardHook.ts';
import { ensureLinuxX11Libs } from './x11/x11Libraries.ts';

type HookLibrary = typeof import('uiohook-napi');

/** Compiling the library on the user's machine would hang the start: only its prebuilt binaries count. */
const withPrebuiltBinariesOnly = <T>(load: () => T): T => {
  const before = process.env.PREBUILDS_ONLY;
  process.env.PREBUILDS_ONLY = '1';
  try {
    return load();
  } finally {
    if (before === undefined) delete process.env.PREBUILDS_ONLY;
    else process.env.PREBUILDS_ONLY = before;
  }
};

const load = (): KeyboardHook => {
  const library = withPrebuiltBinariesOnly(
    () => createRequire(import.meta.url)('uiohook-napi') as Partial<HookLibrary>,
  );
  const { uIOhook, UiohookKey } = library;
  if (typeof uIOhook?.start !== 'function' || !UiohookKey) {
    throw new Error('uiohook-napi resolved but its exports are unusable (half-initialized by a failed load)');
  }
  return {
    keyCodes: UiohookKey,
    listenToKeys({ keydown, keyup }) {
      const down = (event: UiohookKeyboardEvent) => keydown(event);
      const up = (event: UiohookKeyboardEvent) => keyup(event);
      uIOhook.on('keydown', down);
      uIOhook.on('keyup', up);
      return () => {
        (uIOhook as unknown as NodeJS.EventEmitter).off('keydown', down).off('keyup', up);
      };
    },
    listenToMouseDown(listener) {
      const down = () => listener();
      uIOhook.on('mousedown', down);
      return () => {
        (uIOhook as unknown as NodeJS.EventEmitter).off('mousedown', down);
      };
    },
    start: () => uIOhook.start(),
    stop: () => uIOhook.stop(),
  };
};

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

let loaded: LoadedHook | undefined;

/** Loaded once a process. A slim Linux desktop may lack libraries that the program brings along. */
export const loadGlobalHookLibrary = (): LoadedHook => {
  if (loaded) return loaded;
  try {
    loaded = { hook: load(), error: null };
  } catch (first) {
    loaded = { hook: null, error: messageOf(first) };
    if (process.platform === 'linux') {
      try {
        ensureLinuxX11Libs();
        loaded.hook = load();
      } catch {
        // The first error says what is missing.
      }
    }
  }
  return loaded;
};
