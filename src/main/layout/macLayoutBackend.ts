import { MAC_MODIFIERS, type MacKeyboard, type MacKeyLayout } from '../ports/mac/macKeyboard.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import { type KeyStroke, type LayoutMap, layoutKeyEntry } from './layoutMap.ts';
import { TYPING_KEYS } from './typingKeys.ts';

const SPACE = 49;

export const buildMacLayoutMap = (keyboard: MacKeyboard, layout: MacKeyLayout): LayoutMap => {
  const read = (keyCode: number, modifiers: number): KeyStroke => {
    const typed = keyboard.translate(layout, keyCode, modifiers, 0);
    if (!typed) return null;
    if (typed.text) return { text: typed.text };
    if (typed.deadKeyState === 0) return null;
    // With the space bar after it, a dead key shows its accent.
    const accent = keyboard.translate(layout, SPACE, 0, typed.deadKeyState)?.text;
    return { accent: accent && accent !== ' ' ? accent : null };
  };
  const { command, shift, option } = MAC_MODIFIERS;
  return new Map(
    TYPING_KEYS.map(({ hook, mac }) => {
      const strokes = {
        base: read(mac, 0),
        shift: read(mac, shift),
        altgr: read(mac, option),
        altgrShift: read(mac, option | shift),
      };
      const withCommand = read(mac, command);
      const cmd = withCommand && 'text' in withCommand ? withCommand.text : null;
      return [hook, { ...layoutKeyEntry(strokes, mac), cmd }];
    }),
  );
};

/** Modes of Chinese, Japanese and Korean input methods in which they leave the letters alone. */
const PLAIN_LETTERS =
  /roman|romaji|latin|abc|alphanumeric|halfwidth.*(roman|alnum)|fullwidth.*roman|\.english$/;

export const macLayoutBackend = (keyboard: MacKeyboard): LayoutBackend => ({
  system: 'mac',
  active: () =>
    keyboard.withActiveLayout(({ address, length }) => ({
      id: `${address}:${length}`,
      capsLock: keyboard.capsLock(),
    })),
  activeMap: () => keyboard.withActiveLayout((layout) => buildMacLayoutMap(keyboard, layout)) ?? new Map(),
  installedMaps: () => keyboard.ofEnabledLayouts((layout) => buildMacLayoutMap(keyboard, layout)),
  label() {
    const source = keyboard.activeInputSource();
    return [source?.language, source?.id?.split('.').at(-1)].filter(Boolean).join(' ') || null;
  },
  language: () => keyboard.activeInputSource()?.language?.split('-')[0] ?? null,
  imeIsAlphanumeric() {
    const mode = keyboard.activeInputSource()?.modeId?.toLowerCase();
    return mode ? PLAIN_LETTERS.test(mode) : null;
  },
});
