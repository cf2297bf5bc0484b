import { authService } from '#renderer/foundation/authService.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';

export interface Preset {
  id: 'improve' | 'grammar' | 'translate' | 'shorter' | 'summarize';
  labelKey: TextKey;
  commandKey: TextKey;
}

const preset = (
  id: Preset['id'],
  name: 'Improve' | 'Grammar' | 'Translate' | 'Shorter' | 'Summarize',
): Preset => ({
  id,
  labelKey: `aiCommand.preset${name}`,
  commandKey: `aiCommand.preset${name}Command`,
});

export const AI_COMMAND_PRESETS: readonly Preset[] = [
  preset('improve', 'Improve'),
  preset('grammar', 'Grammar'),
  preset('translate', 'Translate'),
  preset('shorter', 'Shorter'),
  preset('summarize', 'Summarize'),
];

export const TRANSLATE_TARGET_CODES: readonly string[] =
  `en de es fr it pt ro ru zh-Hans zh-Hant ja ko hi nl pl tr uk cs sv da nb fi el hu ar he vi th id bg hr sk sr
  sl lt lv et ca fa bn ta ur ms sw`.split(/\s+/);

const LAST_TRANSLATE_TARGET_KEY = 'aiCommandTranslateTarget';

export const buildPresetCommand = (t: Translate, { commandKey }: Preset, language: string): string =>
  t(commandKey, { language }).trim();

const normalised = (code: string) => code.trim().replace('_', '-');

const nameIn = (locale: string, code: string): string | undefined => {
  try {
    const name = new Intl.DisplayNames([locale], { type: 'language', fallback: 'none' }).of(code);
    return name === code ? undefined : name;
  } catch {
    return undefined;
  }
};

/** The language's name as its speakers write it. */
export const languageDisplayName = (given: string): string => {
  const code = normalised(given) || 'en';
  return nameIn(code, code) ?? code.split('-')[0]!.toLowerCase();
};

const languageNameIn = (locale: string, given: string): string => {
  const code = normalised(given);
  return code && (nameIn(normalised(locale) || 'en', code) ?? languageDisplayName(code));
};

export interface Target {
  code: string;
  name: string;
}

const sorter = (locale: string) => {
  try {
    return new Intl.Collator(locale).compare;
  } catch {
    return (a: string, b: string) => a.localeCompare(b);
  }
};

/** English and the user's own language on top, then the last choice, then all others by name. */
export const translateTargets = (uiLocale: string, last: string | null) => {
  const locale = normalised(uiLocale) || 'en';
  const own = locale.split('-')[0]!.toLowerCase();
  const wanted = new Set(['en', own === 'zh' ? 'zh-Hans' : own]);
  const all = TRANSLATE_TARGET_CODES.map((code): Target => ({ code, name: languageNameIn(locale, code) }));
  const pinned = [...wanted].flatMap((code) => all.filter((target) => target.code === code));
  const others = all.filter((target) => !pinned.includes(target));
  const compare = sorter(locale);
  return {
    recent: others.filter(({ code }) => code === last),
    pinned,
    rest: others.filter(({ code }) => code !== last).sort((a, b) => compare(a.name, b.name)),
  };
};

export const readLastTranslateTarget = (): string | null => {
  try {
    const code = authService.getLocalStorageItem(LAST_TRANSLATE_TARGET_KEY);
    return code && TRANSLATE_TARGET_CODES.includes(code) ? code : null;
  } catch {
    return null;
  }
};

export const saveLastTranslateTarget = (code: string): void => {
  try {
    if (TRANSLATE_TARGET_CODES.includes(code))
      authService.setLocalStorageItem(LAST_TRANSLATE_TARGET_KEY, code);
    else authService.removeLocalStorageItem(LAST_TRANSLATE_TARGET_KEY);
  } catch {
    // Without a storage the menu only forgets the last choice.
  }
};
