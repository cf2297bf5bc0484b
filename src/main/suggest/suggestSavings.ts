import type { SettingsStore } from '#main/settingsStore.ts';
import { codePoints } from '#shared/text.ts';

const KEY = 'suggestSavings';

export interface SuggestSavings {
  accepts: number;
  chars: number;
}

export const readSuggestSavings = (settings: SettingsStore): SuggestSavings => {
  const stored = settings.get<Partial<SuggestSavings>>(KEY);
  return { accepts: Number(stored?.accepts) || 0, chars: Number(stored?.chars) || 0 };
};

/** Counts an accepted suggestion and the characters that nobody had to type. */
export const recordSuggestAccept = (settings: SettingsStore, valueLength: number, typed: string): void => {
  if (valueLength === 0) return;
  const { accepts, chars } = readSuggestSavings(settings);
  const saved = Math.max(0, valueLength - codePoints(typed).length);
  settings.set(KEY, { accepts: accepts + 1, chars: chars + saved });
};
