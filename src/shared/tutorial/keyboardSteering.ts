/** Which way of expanding the lesson teaches on the keyboard in use. */
import { isInlineSteerableCategory, normalizeActivationMode } from '../activationModes.ts';
import type { ActivationMode, InputLanguageCategory } from '../records.ts';

type Category = InputLanguageCategory | null;

/** Keyboards whose text arrives only once an input method has composed it. */
export const IME_COMPOSED_CATS: readonly Category[] = ['cjk', 'ethiopic'];

/** Null: nothing to decide by. */
export const steerActivation = ({
  cat,
  demoWordUntypeable,
  savedMode,
  phase,
}: {
  cat: Category;
  demoWordUntypeable: boolean;
  savedMode: unknown;
  phase: 'open' | 'switch';
}): ActivationMode | null => {
  if (phase === 'switch' && !cat) return null;
  if (cat === 'cjk' || !isInlineSteerableCategory(cat) || demoWordUntypeable) return 'hotkey';
  return normalizeActivationMode(savedMode);
};

export const keyboardCannotTypeDemo = ({
  cat,
  cjkLang,
  isLatin,
  demoWordUntypeable,
  demoKey,
}: {
  cat: Category;
  cjkLang: string | null;
  isLatin: boolean | null;
  demoWordUntypeable: boolean;
  demoKey: string;
}): boolean => {
  if (demoWordUntypeable) return true;
  // A Latin word on a keyboard without Latin letters.
  if (cat === 'no-inline') return /^[\0-\x7f]*$/.test(demoKey);
  if (cat === 'cjk') return !cjkLang;
  return (!cat || cat === 'other') && isLatin === false;
};

/** Two keyboards with the same one are the same to the lesson. */
export const layoutIdentity = (cat: Category, cjkLang: string | null): string | null =>
  cat === 'cjk' ? `cjk:${cjkLang ?? ''}` : cat || null;

/** The keys that switch to the next keyboard. */
export const layoutSwitchKeysFor = (platform: string | undefined): string[] => {
  if (platform === 'darwin') return ['Ctrl', 'Space'];
  return [platform === 'linux' ? 'Super' : 'Win', 'Space'];
};
