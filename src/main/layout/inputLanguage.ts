import { logger } from '#main/log.ts';
import type { InputLanguageCategory } from '#shared/records.ts';
import type { LayoutBackend } from './layoutBackend.ts';
import type { LayoutDecoder } from './layoutDecoder.ts';
import {
  asCjkLanguage,
  type CjkLanguage,
  categoryForLanguageCode,
  classifyLetters,
  classifyMapScript,
  typesLatinLetters,
} from './scripts.ts';

const log = logger('layoutDecoder');

const LONGEST_LABEL = 32;
/** X11 names every layout that is set up. */
const LONGEST_X11_LABEL = 64;

/** What language the user types, as far as the system tells; null where it doesn't. */
export interface InputLanguage {
  getActiveInputLanguageCategory(): InputLanguageCategory | null;
  getActiveCjkLanguage(): CjkLanguage | null;
  /** The active input method types plain Latin letters now instead of composing. */
  activeImeIsAlphanumeric(): boolean | null;
  isCurrentKeyboardLatin(): boolean | null;
  getActiveKeyboardLayoutLabel(): string | null;
  /** Wayland tells no layout: the desktop's settings do, and what the keys type. */
  setWaylandLayoutHint(layouts: string, variants: string, group: number | null): void;
  classifyAndSetWaylandCategory(sample: string): void;
}

interface InputLanguageParts {
  platform: NodeJS.Platform;
  backend: LayoutBackend | null;
  decoder: Pick<LayoutDecoder, 'refreshNow' | 'currentMap'>;
  /** Linux: the language that the input method composes. */
  inputMethod(): CjkLanguage | null;
  /** Linux: null where nobody can tell. */
  isComposing?(): boolean | null;
}

const attempt = <T>(question: () => T): T | null => {
  try {
    return question();
  } catch {
    return null;
  }
};

export const createInputLanguage = (parts: InputLanguageParts): InputLanguage => {
  const { platform, backend, decoder, inputMethod } = parts;
  const isLinux = platform === 'linux';
  let waylandCategory: InputLanguageCategory | null = null;
  let waylandLayouts: string | null = null;

  const scriptOfMap = () => {
    decoder.refreshNow();
    const map = decoder.currentMap();
    return map && classifyMapScript(map);
  };

  const linuxCategory = () => {
    if (inputMethod()) return 'cjk';
    return backend ? scriptOfMap() : waylandCategory;
  };

  const getActiveInputLanguageCategory = () => {
    const kind = backend?.kind?.();
    if (kind) return kind.category;
    if (isLinux) return linuxCategory();
    const language = attempt(() => backend?.language?.());
    if (language === null || language === undefined) return null;
    const category = categoryForLanguageCode(language);
    return category === 'other' ? (attempt(scriptOfMap) ?? 'other') : category;
  };

  const readLabel = () => {
    if (!isLinux) return backend ? backend.label() : getActiveInputLanguageCategory();
    return inputMethod() || waylandLayouts || backend?.label() || getActiveInputLanguageCategory();
  };

  return {
    getActiveInputLanguageCategory,
    getActiveCjkLanguage() {
      const kind = backend?.kind?.();
      if (kind) return kind.cjk;
      return isLinux ? inputMethod() : asCjkLanguage(attempt(() => backend?.language?.() ?? null));
    },
    activeImeIsAlphanumeric() {
      if (!isLinux) return attempt(() => backend?.imeIsAlphanumeric?.() ?? null);
      const isComposing = parts.isComposing?.() ?? null;
      return isComposing === null ? null : !isComposing;
    },
    isCurrentKeyboardLatin() {
      const map = decoder.currentMap();
      if (map) return typesLatinLetters(map);
      return waylandCategory === null ? null : ['other', 'vietnamese'].includes(waylandCategory);
    },
    getActiveKeyboardLayoutLabel() {
      try {
        const limit = isLinux && backend ? LONGEST_X11_LABEL : LONGEST_LABEL;
        return readLabel()?.slice(0, limit) || null;
      } catch (error) {
        log.warn('getActiveKeyboardLayoutLabel threw:', error instanceof Error ? error.message : error);
        return null;
      }
    },
    setWaylandLayoutHint(layouts, variants, group) {
      const names = layouts.split(',');
      const variant = variants.split(',')[group ?? 0];
      waylandLayouts =
        group === null || !names[group] ? layouts : names[group] + (variant ? `(${variant})` : '');
    },
    classifyAndSetWaylandCategory(sample) {
      waylandCategory = classifyLetters([...sample]);
    },
  };
};
