/** Presses single keys of the keyboard, as hands do; only the self-test needs that. */
import { pause } from '#shared/pause.ts';
import { foreignFunctions } from './foreignFunctions.ts';
import { INPUT_SIZE, inputRecords, KEYEVENTF_EXTENDEDKEY, KEYEVENTF_KEYUP } from './windows/windowsInputs.ts';
import { openX11Display } from './x11/x11Display.ts';

export interface TestKey {
  /** The system's own code: the scan code on Windows, the keycode on X11. */
  sc: number;
  shift?: boolean;
  altgr?: boolean;
}

/** Answers whether the system has taken the key. */
export type PressTestKey = (key: TestKey) => Promise<boolean>;

const X11 = { shift: 50, altgr: 108 };

const x11Keys = (): PressTestKey | null => {
  const connection = openX11Display();
  if (!connection) return null;
  const { display, xlib } = connection;
  const xtst = foreignFunctions().load('libXtst.so.6');
  const fakeKey = xtst.func(
    'int XTestFakeKeyEvent(void *display, unsigned int keycode, int press, unsigned long delay)',
  );
  const flush = xlib.func('int XFlush(void *display)');
  return async ({ sc, shift, altgr }) => {
    const held = [...(altgr ? [X11.altgr] : []), ...(shift ? [X11.shift] : [])];
    const presses = [...held, sc].map((code) => [code, 1] as const);
    const releases = [sc, ...held.toReversed()].map((code) => [code, 0] as const);
    const results = [...presses, ...releases].map(([code, press]) => fakeKey(display, code, press, 0));
    flush(display);
    return results.every(Boolean);
  };
};

const WINDOWS = { shift: { sc: 0x2a, flags: 0 }, altgr: { sc: 0x38, flags: KEYEVENTF_EXTENDEDKEY } };
const KEYEVENTF_SCANCODE = 8;
/** Applications look at held keys only now and then. */
const HOLD_MS = 35;

const windowsKeys = (): PressTestKey => {
  const user32 = foreignFunctions().load('user32.dll');
  const sendInput = user32.func(
    'unsigned int __stdcall SendInput(unsigned int count, void *inputs, int size)',
  );
  const send = (events: { sc: number; flags: number }[]): boolean => {
    const inputs = events.map(({ sc, flags }) => ({
      virtualKey: 0,
      scanCode: sc & 0xff,
      flags: flags | KEYEVENTF_SCANCODE,
    }));
    return sendInput(inputs.length, inputRecords(inputs), INPUT_SIZE) === inputs.length;
  };
  const up = ({ sc, flags }: { sc: number; flags: number }) => ({ sc, flags: flags | KEYEVENTF_KEYUP });

  return async ({ sc, shift, altgr }) => {
    const key = { sc, flags: 0 };
    const held = [...(altgr ? [WINDOWS.altgr] : []), ...(shift ? [WINDOWS.shift] : [])];
    if (held.length === 0) return send([key, up(key)]);
    try {
      if (!send(held)) return false;
      await pause(HOLD_MS);
      const isTaken = send([key, up(key)]);
      await pause(HOLD_MS);
      return isTaken;
    } finally {
      send(held.toReversed().map(up));
    }
  };
};

const MAC = { shift: { sc: 56, flag: 0x20000 }, altgr: { sc: 58, flag: 0x80000 } };
const MAC_PAUSE_MS = 15;

const macKeys = (): PressTestKey => {
  const { load } = foreignFunctions();
  const graphics = load('/System/Library/Frameworks/CoreGraphics.framework/CoreGraphics');
  const foundation = load('/System/Library/Frameworks/CoreFoundation.framework/CoreFoundation');
  const create = graphics.func(
    'void *CGEventCreateKeyboardEvent(void *source, uint16_t virtualKey, bool keyDown)',
  );
  const setFlags = graphics.func('void CGEventSetFlags(void *event, uint64_t flags)');
  const post = graphics.func('void CGEventPost(uint32_t tap, void *event)');
  const release = foundation.func('void CFRelease(void *object)');

  const send = async (sc: number, isDown: boolean, flags: number) => {
    const event = create(null, sc, isDown);
    if (!event) throw new Error('macOS did not take the key');
    setFlags(event, flags);
    post(0, event);
    release(event);
    await pause(MAC_PAUSE_MS);
  };
  return async ({ sc, shift, altgr }) => {
    const held = [...(altgr ? [MAC.altgr] : []), ...(shift ? [MAC.shift] : [])];
    let flags = 0;
    try {
      for (const { sc: modifier, flag } of held) {
        flags |= flag;
        await send(modifier, true, flags);
      }
      await send(sc, true, flags);
      await send(sc, false, flags);
    } finally {
      for (const { sc: modifier, flag } of held.toReversed()) {
        flags &= ~flag;
        await send(modifier, false, flags);
      }
    }
    return true;
  };
};

/** Null where no single key can be pressed. */
export const openTestKeys = (platform: NodeJS.Platform): PressTestKey | null => {
  try {
    if (platform === 'linux') return x11Keys();
    if (platform === 'win32') return windowsKeys();
    return platform === 'darwin' ? macKeys() : null;
  } catch {
    return null;
  }
};
