/** The window's language, and its texts for screens and for code without one. */
import { createContext, type ReactNode, startTransition, useContext, useEffect, useState } from 'react';
import { staticT, type Translate } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';
import { settingsActions } from './actions/settingsActions.ts';
import { getAppStore } from './appStore.ts';
import { authService } from './authService.ts';
import { listen } from './bridge.ts';
import { forgetOtherLanguages, loadLanguage } from './loadLanguage.ts';
import type { SharedState } from './store.ts';
import { useAppDispatch, useShared } from './storeHooks.ts';

interface Language {
  locale: string;
  t: Translate;
  /** Writes a number as the language groups it: "100,000" is a hundred where the comma marks decimals. */
  number(value: number): string;
  /** What stands between a label and its value, and after a question. */
  colon: string;
  questionMark: string;
  /** Behind a sentence that another one follows. */
  sentenceEnd: string;
  /** What stands between two pieces of one sentence. */
  space: string;
}

const speak = (locale: string): Language => ({
  locale,
  t: (key, values) => staticT(locale, key, values),
  number: new Intl.NumberFormat(locale).format,
  colon: staticT(locale, 'common.colon'),
  questionMark: staticT(locale, 'common.questionMark'),
  sentenceEnd: staticT(locale, 'common.sentenceEnd'),
  space: /^(ja|zh)/.test(locale) ? '' : ' ',
});

const LanguageContext = createContext(speak('en'));

const storedLocale = (): string | null => authService.getLocalStorageItem('locale');

export const activeLocale = (state: SharedState): string =>
  state.settings?.activeLocale || storedLocale() || 'en';

/** For code that has neither a screen nor a store at hand. */
export const tDirect: Translate = (key, values) => {
  // A new user has no stored language yet: the window shows the system's.
  const locale = storedLocale() || getAppStore()?.getState().settings.activeLocale;
  return staticT(locale, key, values);
};

/** For keys that come from elsewhere, or texts that may not have come at all. */
export const textOr = (key: string, fallback: string): string => {
  // A text that is missing answers its own key.
  const text = tDirect(key as TextKey);
  return text && text !== key ? text : fallback;
};

export const useLocale = (): Language => useContext(LanguageContext);
export const useTranslate = (): Translate => useLocale().t;

/** The suggestion popup has no store: it reads its texts from the windows' common storage. */
const POPUP_TEXTS = [
  'insert',
  'navigate',
  'dismiss',
  'save',
  'never',
  'keepTyping',
  'replaces',
  'typedTimes',
  'saveAsSnippet',
  'turnOff',
  'turnOffSuggest',
  'turnOffRecall',
  'turnOffDiscovery',
] as const;

const storePopupTexts = (t: Translate): void => {
  const texts = Object.fromEntries(POPUP_TEXTS.map((name) => [name, t(`suggestOverlay.${name}`)]));
  try {
    authService.setLocalStorageItem('zqOverlayStrings', JSON.stringify(texts));
  } catch {
    // The popup keeps the texts that it has.
  }
};

export const I18nProvider = ({ children }: { children: ReactNode }) => {
  const dispatch = useAppDispatch();
  const locale = useShared(activeLocale);
  const [language, setLanguage] = useState(() => speak(locale));

  useEffect(
    () =>
      listen('broadcastLocaleChange', (code) => {
        if (typeof code === 'string' && code) void dispatch(settingsActions.setLocaleAndSave(code));
      }),
    [dispatch],
  );
  useEffect(() => {
    let isCurrent = true;
    void loadLanguage(locale).then((hasNew) => {
      if (!isCurrent) return;
      const next = speak(locale);
      // Not before the texts are there, or all screens would be drawn twice; and in small pieces, since all windows do it
      // now, on one thread, and the user may press the key to speak meanwhile.
      startTransition(() => setLanguage((shown) => (hasNew || shown.locale !== locale ? next : shown)));
      // Each window that opens would else have the popup speak English for a moment.
      storePopupTexts(next.t);
    });
    return () => {
      isCurrent = false;
    };
  }, [locale]);
  useEffect(() => {
    // Screen readers choose their voice by it.
    document.documentElement.lang = language.locale;
    forgetOtherLanguages(language.locale);
  }, [language]);

  return <LanguageContext value={language}>{children}</LanguageContext>;
};
