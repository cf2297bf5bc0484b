/** What dictation costs. The service charges by these rules; the overlay shows them while somebody speaks. */

/** Samples a second of all dictation audio. */
export const SAMPLE_RATE = 24_000;

/** Longer recordings are neither made nor charged. */
export const MAX_RECORDING_SECONDS = 60;

/** Half a credit for three seconds. */
export const CREDITS_PER_SECOND_MINI = 1 / 6;
/** One credit for three seconds. */
export const CREDITS_PER_SECOND_ENHANCED = 1 / 3;

/** What the small model understands well; every other language, and an unknown one, takes the enhanced model. */
export const MINI_LANGUAGES: readonly string[] = ['en', 'es', 'fr', 'de', 'pt', 'it'];

export const isMiniLanguage = (code: string | null | undefined): boolean =>
  MINI_LANGUAGES.includes((code ?? '').toLowerCase());

export const getCreditsPerSecond = (enhanced: boolean): number =>
  enhanced ? CREDITS_PER_SECOND_ENHANCED : CREDITS_PER_SECOND_MINI;

/** A product that lands a hair under a whole hundredth still counts it. */
const cutToHundredths = (value: number): number => Math.floor(value * 100 + 1e-9) / 100;

const isPositive = (value: number): boolean => Number.isFinite(value) && value > 0;

export const computeBilledCredits = (seconds: number, enhanced: boolean): number =>
  isPositive(seconds) ? cutToHundredths(seconds * getCreditsPerSecond(enhanced)) : 0;

/** The longest recording, in seconds, that these credits pay for. */
export const maxAffordableDuration = (credits: number, enhanced: boolean): number =>
  isPositive(credits) ? cutToHundredths(credits / getCreditsPerSecond(enhanced)) : 0;
