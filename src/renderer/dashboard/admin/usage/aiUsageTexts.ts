/** How the figures of a run read in the table of all runs. */
import type { AIUsageRecord } from '#renderer/dashboard/data/adminRecords.ts';

const SIGNS = new Map([
  ['whisper', '🎤'],
  ['ai_chat', '💬'],
  ['ai_command', '⚡'],
  ['ai_enhance', '✨'],
]);
export const featureSign = (feature: string | null | undefined): string => SIGNS.get(feature ?? '') ?? '🤖';

type Amount = number | string | null | undefined;

const numberOf = (amount: Amount): number | null => {
  const number = amount === null || amount === undefined || amount === '' ? Number.NaN : Number(amount);
  return Number.isFinite(number) ? number : null;
};

const SMALLEST = 0.005;

export const creditText = (amount: Amount): string => {
  const credits = numberOf(amount);
  if (credits === null) return '—';
  if (credits > 0 && credits < SMALLEST) return '<0.01';
  if (credits < 0 && credits > -SMALLEST) return '>-0.01';
  // The nearest number to 0.005 lies below it.
  return ((Math.sign(credits) * Math.round(Math.abs(credits) * 100 + 1e-9)) / 100).toFixed(2);
};

export const balanceText = (amount: Amount, missing: string): string =>
  numberOf(amount)?.toFixed(2) ?? missing;

export const durationText = (amount: Amount): string => {
  const seconds = numberOf(amount);
  if (!seconds) return '-';
  if (seconds < 60) return `${seconds.toFixed(2)}s`;
  const whole = Math.round(seconds);
  return `${Math.floor(whole / 60)}m ${whole % 60}s`;
};

export const spokenLanguage = ({ feature_type, language }: AIUsageRecord, automatic: string): string => {
  if (feature_type !== 'whisper' || !language) return '-';
  return language.toLowerCase() === 'auto' ? automatic : language.toUpperCase();
};
