/** The language of dictation: detected, or chosen. Until the user chooses it follows the interface's language. */
import { authService } from '#renderer/foundation/authService.ts';
import { APP_LOCALES } from '#shared/languages.ts';
import { isMiniLanguage } from '#shared/speech/billing.ts';

export const AUTO_DETECT_KEY = 'whisper_auto_detect';
export const LANGUAGE_KEY = 'whisper_language';
export const SOURCE_KEY = 'whisper_language_source';

export interface WhisperSettings {
  autoDetect: boolean;
  language: string;
}

const base = (code: string | null | undefined): string => (code ?? '').toLowerCase().split('-')[0]!;
const read = (key: string) => authService.getLocalStorageItem(key);

export const systemLanguage = (): string => base(navigator.languages?.[0] ?? navigator.language);

export const deriveDefaultWhisperSettings = (system = systemLanguage()): WhisperSettings => {
  const interfaceLanguage = base(read('locale'));
  if (!isMiniLanguage(interfaceLanguage)) return { autoDetect: true, language: interfaceLanguage || 'en' };
  // An English interface is often the choice of people whose own language it doesn't speak.
  const speaksAnother = Boolean(system) && !APP_LOCALES.some(({ code }) => code === system);
  return { autoDetect: interfaceLanguage === 'en' && speaksAnother, language: interfaceLanguage };
};

const store = ({ autoDetect, language }: Partial<WhisperSettings>, source: 'seed' | 'user'): void => {
  try {
    if (autoDetect !== undefined) authService.setLocalStorageItem(AUTO_DETECT_KEY, autoDetect);
    if (language !== undefined) authService.setLocalStorageItem(LANGUAGE_KEY, language);
    authService.setLocalStorageItem(SOURCE_KEY, source);
  } catch {
    // Choices that can't be stored hold for this start.
  }
};

/** From now on the interface's language changes nothing about it. */
export const storeUserChoice = (change: Partial<WhisperSettings>): void => store(change, 'user');

/** The settings in force. A default that nobody chose is derived afresh at each start. */
export const normalizeStoredWhisperSettings = (system = systemLanguage()): WhisperSettings => {
  let stored: WhisperSettings | null;
  let isSeeded: boolean;
  try {
    const autoDetect = read(AUTO_DETECT_KEY);
    const language = read(LANGUAGE_KEY);
    stored =
      autoDetect !== null && language
        ? { autoDetect: autoDetect === 'true', language: language.toLowerCase() }
        : null;
    isSeeded = read(SOURCE_KEY) === 'seed';
  } catch {
    return { autoDetect: false, language: 'en' };
  }
  if (stored && !isSeeded) return stored;
  const fresh = deriveDefaultWhisperSettings(system);
  if (stored?.language === fresh.language) {
    const staysPlainEnglish = fresh.language === 'en' && fresh.autoDetect && !stored.autoDetect;
    if (stored.autoDetect === fresh.autoDetect || staysPlainEnglish) return stored;
  }
  store(fresh, 'seed');
  return fresh;
};

/** What the next recording is transcribed in; null: the service finds out. */
export const recordingLanguage = (): string | null =>
  read(AUTO_DETECT_KEY) === 'true' ? null : (read(LANGUAGE_KEY) || 'en').toLowerCase();

/** Whether the next recording needs the enhanced model. */
export const needsEnhancedModel = (language: string | null): boolean => !isMiniLanguage(language);
