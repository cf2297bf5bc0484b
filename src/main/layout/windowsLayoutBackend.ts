import type { WindowsKeyboard } from '../ports/windows/windowsKeyboard.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { type KeyStroke, type LayoutKeyEntry, type LayoutMap, layoutKeyEntry } from './layoutMap.ts';
import type { LayoutUsage } from './layoutUsage.ts';
import { languageOfHandle } from './scripts.ts';
import { TYPING_KEYS } from './typingKeys.ts';

const HELD = { shift: 0x10, control: 0x11, alt: 0x12 };
const LAYERS = {
  base: [],
  shift: [HELD.shift],
  altgr: [HELD.control, HELD.alt],
  altgrShift: [HELD.control, HELD.alt, HELD.shift],
};

/** The codes that the keyboard hook gives to Windows' virtual keys. */
const HOOK_CODES = new Map([
  ...TYPING_KEYS.filter(({ label }) => /[a-z0-9 ]/.test(label)).map(
    ({ label, hook }) => [label.toUpperCase().charCodeAt(0), hook] as const,
  ),
  ...([
    [0xba, 39],
    [0xbb, 13],
    [0xbc, 51],
    [0xbd, 12],
    [0xbe, 52],
    [0xbf, 53],
    [0xc0, 41],
  ] as const),
  ...([
    [0xdb, 26],
    [0xdc, 43],
    [0xdd, 27],
    [0xde, 40],
    [0xdf, 0x7d],
    [0xe2, 0x0e46],
  ] as const),
]);

/** Ctrl and Alt together also make control characters, which nobody types. */
const strokeOf = ({ count, text }: { count: number; text: string }): KeyStroke => {
  if (count < 0) return { accent: text || null };
  return count > 0 && !/^\p{Cc}/u.test(text) ? { text } : null;
};

/** Keyed by virtual key, as the hook reports it: on AZERTY the entry of "A" follows the letter to its other place. */
export const buildWindowsLayoutMap = (keyboard: WindowsKeyboard, layout: bigint): LayoutMap => {
  const map = new Map<number, LayoutKeyEntry>();
  for (const { hook: scanCode } of TYPING_KEYS) {
    const virtualKey = keyboard.virtualKeyOf(scanCode, layout) & 0xff;
    const hookCode = HOOK_CODES.get(virtualKey);
    if (hookCode === undefined || map.has(hookCode)) continue;
    const read = (held: readonly number[]) =>
      strokeOf(keyboard.translate({ virtualKey, scanCode }, held, layout));
    const strokes = {
      base: read(LAYERS.base),
      shift: read(LAYERS.shift),
      altgr: read(LAYERS.altgr),
      altgrShift: read(LAYERS.altgrShift),
    };
    map.set(hookCode, layoutKeyEntry(strokes, scanCode));
  }
  return map;
};

const NATIVE_MODE = 1;

export const windowsLayoutBackend = (keyboard: WindowsKeyboard, usage: LayoutUsage): LayoutBackend => {
  let layout = 0n;
  return {
    system: 'win',
    active() {
      layout = keyboard.foregroundLayout();
      const id = String(layout);
      usage.markLayoutUsed(id);
      return { id, capsLock: keyboard.capsLock() };
    },
    activeMap: () => buildWindowsLayoutMap(keyboard, layout),
    // Windows brings layouts that nobody chose: only those in use count.
    installedMaps: (everyLayout) =>
      keyboard
        .installedLayouts()
        .filter((handle) => handle && (everyLayout || handle === layout || usage.isUsed(String(handle))))
        .map((handle) => buildWindowsLayoutMap(keyboard, handle)),
    label: () => keyboard.layoutName() || null,
    language: () => languageOfHandle(keyboard.foregroundLayout()),
    imeIsAlphanumeric() {
      const isOpen = keyboard.askInputMethod('isOpen');
      if (isOpen === null) return null;
      if (isOpen === 0) return true;
      const mode = keyboard.askInputMethod('conversionMode');
      return mode === null ? null : (mode & NATIVE_MODE) === 0;
    },
  };
};
