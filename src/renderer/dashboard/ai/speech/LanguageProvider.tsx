/** The language of dictation, shared by every screen that shows it. */
import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { normalizeStoredWhisperSettings, storeUserChoice } from '#renderer/speech/speechLanguage.ts';

interface DictationLanguage {
  whisperAutoDetect: boolean;
  whisperLanguage: string;
  handleWhisperAutoDetectChange(on: boolean): void;
  handleWhisperLanguageChange(code: string): void;
}

const DictationLanguageContext = createContext<DictationLanguage | null>(null);

export const LanguageProvider = ({ children }: { children: ReactNode }) => {
  const [{ autoDetect, language }, setSettings] = useState(normalizeStoredWhisperSettings);
  const shared = useMemo<DictationLanguage>(() => {
    const change = (changes: Partial<{ autoDetect: boolean; language: string }>) => {
      storeUserChoice(changes);
      setSettings((settings) => ({ ...settings, ...changes }));
    };
    return {
      whisperAutoDetect: autoDetect,
      whisperLanguage: language,
      handleWhisperAutoDetectChange: (on) => change({ autoDetect: on }),
      handleWhisperLanguageChange: (code) => change({ language: code }),
    };
  }, [autoDetect, language]);
  return <DictationLanguageContext value={shared}>{children}</DictationLanguageContext>;
};

export const useLanguage = (): DictationLanguage => {
  const shared = useContext(DictationLanguageContext);
  if (!shared) throw new Error('useLanguage must be used within a LanguageProvider');
  return shared;
};
