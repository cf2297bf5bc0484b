import { logger } from '../../log.ts';
import type { ForegroundWindowRef } from '../foregroundWindow.ts';
import { KEYS } from '../keys.ts';
import type { TypedKey, TypedKeys } from '../typedKeys.ts';
import type { X11Display } from './x11Display.ts';
import {
  RAW_BUTTON_PRESS,
  RAW_KEY_PRESS,
  RAW_KEY_RELEASE,
  type RawKey,
  strokeEvents,
} from './x11StrokeEvents.ts';
import { x11Strokes } from './x11Strokes.ts';
import { whileX11WindowHasKeyboard } from './x11Windows.ts';

const log = logger('x11TypedKeys');

/** Nobody types more while a text is on its way. */
const MOST_KEYS = 128;
/** In the main block a hook code is the X11 keycode less 8. */
const HOOK_CODE_OFFSET = 8;

type Modifier = 'shift' | 'altGr' | 'chord';
/** Those that type nothing and change nothing once they are up. */
const MODIFIERS = new Map<number, Modifier>([
  ...[0xffe1, 0xffe2].map((keysym) => [keysym, 'shift'] as const),
  // Ctrl, Meta, Alt, Super and Hyper.
  ...[0xffe3, 0xffe4, 0xffe7, 0xffe8, 0xffe9, 0xffea, 0xffeb, 0xffec, 0xffed, 0xffee].map(
    (keysym) => [keysym, 'chord'] as const,
  ),
  [0xfe03, 'altGr'],
]);

/** From a choice in one of the program's pages until the main process hears of it, also on a busy computer. */
const JUST_NOW_MS = 10_000;
const LAST_BUTTON = 3;
/** Its clock starts anew after so many milliseconds. */
const CLOCK_SIZE = 2 ** 32;
const ENTER_KEYS = new Set([KEYS.enter.x11 - HOOK_CODE_OFFSET, 104 - HOOK_CODE_OFFSET]);

/** On the same computer the server's clock is that of this process. */
const serverTime = () => Number(process.hrtime.bigint() / 1_000_000n) % CLOCK_SIZE;

const CORE_KEYBOARD = 0x100;
const USUAL_REPEAT_MS = 250;

interface KeptKey extends Omit<TypedKey, 'repeats'> {
  time: number;
  /** When it went up; null while it is down. */
  upAt: number | null;
  isThere: boolean;
}

/** A hotkey reaches no application, however often it is pressed. */
const isAgain = (key: KeptKey, hotkey: KeptKey) =>
  key.keycode === hotkey.keycode && key.shift === hotkey.shift && key.isChord === hotkey.isChord;

const idOf = (target: ForegroundWindowRef | null) =>
  typeof target === 'object' && target !== null ? target.x11 : null;

const bind = (strokes: X11Display): TypedKeys => {
  const { display, xlib } = strokes;
  const events = strokeEvents(strokes);
  const keysymOf = xlib.func(
    'unsigned long XkbKeycodeToKeysym(void *display, uint8_t keycode, int group, int level)',
  );
  const queryKeymap = xlib.func('int XQueryKeymap(void *display, void *keys)');
  const repeatRate = xlib.func(
    'int XkbGetAutoRepeatRate(void *display, unsigned int device, void *delay, void *interval)',
  );
  const listener = {};
  const held = new Set<number>();
  let kept: KeptKey[] = [];
  /** Of all keys, those no longer kept included. */
  let total = 0;
  let latestQuestion = {};
  /** Nobody has followed the focus until then, but where it was at that moment is known. */
  let followed = { from: 0, hadKeyboard: true };

  /** The number of the first key since which nothing but the user's keys has changed what stands before the caret. */
  let known = { from: 0, isCut: true };
  /** The same but for the program's own keys. */
  let moved = known;
  const startAnew = (isCut: boolean) => {
    known = { from: total, isCut };
    moved = known;
  };
  /** The first key behind the latest hotkey. */
  let afterHotkey = 0;

  /** The number and time of the latest click's next key. */
  let click = { next: 0, time: 0 };
  let clicks = 0;
  const heardButton = (button: number, time: number) => {
    if (button > LAST_BUTTON) return;
    click = { next: total, time };
    startAnew(false);
    clicks += 1;
  };

  const modifierOf = (keycode: number) => MODIFIERS.get(Number(keysymOf(display, keycode, 0, 0)));
  const heard = ({ keycode, pressed, time, isOwn }: RawKey) => {
    // A key that the user still holds stays down, whatever the program sends.
    if (isOwn) {
      if (pressed) known = { from: total, isCut: true };
      return;
    }
    if (!pressed) {
      held.delete(keycode);
      const key = kept.findLast((it) => it.keycode === keycode - HOOK_CODE_OFFSET);
      if (key) key.upAt ??= time;
      return;
    }
    if (modifierOf(keycode)) {
      held.add(keycode);
      return;
    }
    const modifiers = new Set([...held].map(modifierOf));
    total += 1;
    kept.push({
      keycode: keycode - HOOK_CODE_OFFSET,
      shift: modifiers.has('shift'),
      altGr: modifiers.has('altGr'),
      isChord: modifiers.has('chord'),
      isThere: events.hasKeyboard,
      time,
      upAt: null,
    });
    if (kept.length > MOST_KEYS) kept.shift();
  };

  const readHeld = () => {
    const keys = Buffer.alloc(32);
    queryKeymap(display, keys);
    held.clear();
    for (let keycode = 8; keycode < 256; keycode += 1) {
      if (keys[keycode >> 3]! & (1 << (keycode & 7)) && modifierOf(keycode)) held.add(keycode);
    }
  };
  /** The server tells of the first press alone. */
  const repeatsAfter = () => {
    const [delay, interval] = [Buffer.alloc(4), Buffer.alloc(4)];
    return repeatRate(display, CORE_KEYBOARD, delay, interval) ? delay.readUInt32LE() : USUAL_REPEAT_MS;
  };
  let repeatMs = USUAL_REPEAT_MS;
  const withRepeats = (key: KeptKey): TypedKey => ({
    ...key,
    repeats: (key.upAt ?? serverTime()) - key.time >= repeatMs,
  });
  let isListening = false;
  const listen = () => {
    if (isListening) {
      // Unread ones would pile up.
      events.read();
      return;
    }
    x11Strokes();
    events.read();
    events.hearKey = heard;
    events.hearButton = heardButton;
    events.hearChange = () => startAnew(false);
    events.listen(listener, (1 << RAW_KEY_PRESS) | (1 << RAW_KEY_RELEASE) | (1 << RAW_BUTTON_PRESS));
    events.followDesktop(true);
    startAnew(true);
    readHeld();
    repeatMs = repeatsAfter();
    isListening = true;
  };

  return {
    listen,
    touches() {
      if (isListening) events.read();
      return total + clicks;
    },
    afterChoice() {
      if (!isListening) return [];
      events.read();
      const lost = total - kept.length;
      const enter = kept.findLastIndex(({ keycode }) => ENTER_KEYS.has(keycode));
      const byKey = { next: lost + enter + 1, time: kept[enter]?.time ?? 0 };
      const choice = click.next >= byKey.next ? click : byKey;
      if (serverTime() - choice.time > JUST_NOW_MS) return [];
      const isElsewhere = (key: KeptKey, index: number) =>
        lost + index >= choice.next && !(lost + index < followed.from ? followed.hadKeyboard : key.isThere);
      return kept.filter(isElsewhere).map(withRepeats);
    },
    before(isStart) {
      listen();
      const lost = total - kept.length;
      const end = kept.findLastIndex(isStart);
      const typed = end < 0 ? [] : kept.slice(Math.max(0, known.from - lost), end);
      return {
        keys: typed.filter((key) => !isAgain(key, kept[end]!)).map(withRepeats),
        isCut: known.isCut || known.from < lost,
      };
    },
    textArrived() {
      events.read();
      known = moved.from > afterHotkey ? moved : { from: afterHotkey, isCut: false };
    },
    stop() {
      if (!isListening) return;
      isListening = false;
      events.hearKey = () => {};
      events.hearButton = () => {};
      events.followDesktop(false);
      events.stop(listener);
      kept = [];
    },
    since(target, isStart) {
      listen();
      const window = idOf(target);
      const hasKeyboard = window === null || whileX11WindowHasKeyboard(window, () => events.read());
      events.follow(window, hasKeyboard);
      const at = isStart ? kept.findLastIndex(isStart) : -1;
      const start = kept[at];
      const begin = at < 0 ? total : total - kept.length + at + 1;
      if (isStart) afterHotkey = begin;
      followed = { from: total, hadKeyboard: hasKeyboard };
      // After a hotkey the focus has not changed yet.
      const { from } = followed;
      const question = {};
      latestQuestion = question;
      return () => {
        events.read();
        const lost = total - kept.length;
        if (question !== latestQuestion || begin < lost) return null;
        return kept
          .slice(begin - lost)
          .filter((key, at) => key.isThere || begin + at < from)
          .filter((key) => !start || !isAgain(key, start))
          .map(withRepeats);
      };
    },
  };
};

/** There are no keys where the X server or its library can't tell. */
export const x11TypedKeys = (): TypedKeys => {
  let bound: TypedKeys | null | undefined;
  const attempt = <T>(ask: (keys: TypedKeys) => T, otherwise: T): T => {
    try {
      if (bound === undefined) {
        const strokes = x11Strokes();
        bound = strokes && bind(strokes);
      }
      return bound ? ask(bound) : otherwise;
    } catch (error) {
      bound = null;
      log.info('nobody tells what is typed on:', error);
      return otherwise;
    }
  };
  return {
    listen: () => attempt((keys) => keys.listen(), undefined),
    stop: () => attempt((keys) => keys.stop(), undefined),
    touches: () => attempt((keys) => keys.touches(), 0),
    afterChoice: () => attempt((keys) => keys.afterChoice(), []),
    before: (isStart) => attempt((keys) => keys.before(isStart), { keys: [], isCut: true }),
    textArrived: () => attempt((keys) => keys.textArrived(), undefined),
    since: (target, isStart) =>
      attempt(
        (keys) => keys.since(target, isStart),
        () => [],
      ),
  };
};
