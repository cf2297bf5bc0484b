/** How a run reads on the usage screen. */

import { timeOfUsage, type UsageRow } from '#renderer/dashboard/data/usageRows.ts';
import type { Translate } from '#shared/translate.ts';
import type { TextKey } from '#shared/translationTable.ts';

export const RANGE_OPTIONS = [
  { value: '7d', days: 7 },
  { value: '30d', days: 30 },
  { value: 'all', days: null },
] as const;
export type UsageRange = (typeof RANGE_OPTIONS)[number]['value'];

export const FEATURE_FILTERS = [
  { value: '', labelKey: 'usage.filterAll' },
  { value: 'ai_command', labelKey: 'usage.aiCommand' },
  { value: 'whisper', labelKey: 'usage.aiSpeech' },
  { value: 'ai_chat', labelKey: 'usage.aiChat' },
] as const;

export const STATUS_FILTERS = [
  { value: 'completed', labelKey: 'usage.statusCompleted' },
  { value: 'failed', labelKey: 'usage.statusFailed' },
  { value: 'cancelled', labelKey: 'usage.statusCancelled' },
] as const;

const FEATURE_GLYPHS: Readonly<Record<string, string>> = { whisper: '🎤', ai_chat: '💬', ai_command: '⚡' };

export const featureIcon = (type: string | undefined): string => FEATURE_GLYPHS[type ?? ''] ?? '🤖';

const midnight = (daysAgo: number, now = new Date()): Date =>
  new Date(now.getFullYear(), now.getMonth(), now.getDate() - daysAgo);

/** Today counts as the first day; null: from the very beginning. */
export const startDateForRange = (range: string): string | null => {
  const days = RANGE_OPTIONS.find(({ value }) => value === range)?.days;
  return days ? midnight(days - 1).toISOString() : null;
};

const amount = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

export const totalCredits = (row: UsageRow): number =>
  amount(row.ai_speech_credits_consumed) + amount(row.ai_credits_consumed ?? row.credits);

/** Amounts below this count as nothing. */
export const SMALLEST_CREDIT = 0.01;
const isNothing = (credits: unknown) =>
  !(Number(credits) >= SMALLEST_CREDIT) || !Number.isFinite(Number(credits));

export const formatCredits = (credits: unknown, t: Translate): string => {
  if (isNothing(credits)) return t('usage.noCredits');
  const number = Number(credits);
  return Number.isInteger(number) ? String(number) : number.toFixed(2);
};

export const formatCreditsLabel = (credits: unknown, t: Translate): string => {
  const text = formatCredits(credits, t);
  return isNothing(credits) ? text : `${text} ${t('usage.credits', { count: Number(credits) })}`;
};

export const modelTierKey = (model: unknown): TextKey | '' => {
  const id = String(model ?? '').toLowerCase();
  if (id.startsWith('gpt-5.1')) return 'aiCommandsScreen.rapidQuality';
  if (id.startsWith('gpt-5')) return 'aiCommandsScreen.balanced';
  return id.includes('mini') ? 'usage.fastQuality' : '';
};
export const modelTierLabel = (model: unknown, t: Translate): string => {
  const key = modelTierKey(model);
  return key && t(key);
};

const dateLocale = (locale: string): string =>
  [locale, navigator.language].find((name) => {
    try {
      return Intl.DateTimeFormat.supportedLocalesOf(name).length > 0;
    } catch {
      return false;
    }
  }) ?? 'en-US';

const FORMS = {
  time: { hour: '2-digit', minute: '2-digit' },
  dateTime: { month: 'short', day: 'numeric', hour: '2-digit', minute: '2-digit' },
  day: { month: 'long', day: 'numeric' },
  dayOfYear: { month: 'long', day: 'numeric', year: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

/** Kept, since making a format takes longer than all else about a row. */
const formats = new Map<string, Intl.DateTimeFormat>();

const written = (
  time: string | number | null | undefined,
  locale: string,
  form: keyof typeof FORMS,
): string => {
  const date = new Date(time ?? '');
  if (Number.isNaN(date.getTime())) return '';
  const name = `${locale} ${form}`;
  const format = formats.get(name) ?? new Intl.DateTimeFormat(dateLocale(locale), FORMS[form]);
  formats.set(name, format);
  return format.format(date);
};

export const formatTime = (time: string | undefined, locale: string): string => written(time, locale, 'time');

export const formatDateTime = (time: string | null | undefined, locale: string): string =>
  written(time, locale, 'dateTime');

export const dateGroupLabel = (time: number, t: Translate, locale: string): string => {
  const day = new Date(time);
  const isFrom = (daysAgo: number) => midnight(0, day).getTime() === midnight(daysAgo).getTime();
  if (isFrom(0)) return t('usage.today');
  if (isFrom(1)) return t('usage.yesterday');
  const isThisYear = day.getFullYear() === new Date().getFullYear();
  return written(time, locale, isThisYear ? 'day' : 'dayOfYear');
};

const SILENCE = ['NO_AUDIO', 'NO_SPEECH'];
const CANCELLATIONS = [
  'CANCELLED',
  'CANCELED',
  'ABORTED',
  'USER_CANCELLED',
  'USER_CANCELED',
  'REQUEST_ABORTED',
];

export const usageStatus = ({ status, error_occurred, error_type }: UsageRow): string => {
  if (status) return status;
  if (!error_occurred) return 'completed';
  return CANCELLATIONS.includes((error_type ?? '').toUpperCase()) ? 'cancelled' : 'failed';
};

export const usageTitle = (
  { feature_type, command_source, command_name }: UsageRow,
  t: Translate,
): string => {
  if (feature_type === 'whisper') return t('usage.transcribedVoiceRecording');
  if (feature_type === 'ai_chat') return t('usage.aiChat');
  if (command_source === 'enhance') return t('usage.aiEnhance');
  return command_name || t('usage.aiCommand');
};

/** Rounded before it is taken apart, so that no minute has 60 seconds. */
const durationText = (seconds: number): string => {
  const tenths = Math.round(seconds * 10) / 10;
  if (tenths < 60) return `${tenths.toFixed(1)}s`;
  const whole = Math.round(seconds);
  return `${Math.floor(whole / 60)}m ${whole % 60}s`;
};

/** A recogniser that fails has not listened: the microphone is not to blame. */
const whyNoWords = (row: UsageRow): TextKey => {
  const type = (row.error_type ?? '').toUpperCase();
  const status = usageStatus(row);
  if (status === 'cancelled') return 'usage.statusCancelled';
  return status === 'failed' && type && !SILENCE.includes(type)
    ? 'whisper.speechServiceUnavailable'
    : 'usage.noSpeechDetected';
};

export const usageDescription = (row: UsageRow, t: Translate): string => {
  if (row.feature_type === 'whisper') {
    if (!(Number(row.word_count) > 0)) return t(whyNoWords(row));
    const duration = durationText(amount(row.duration_seconds));
    return t('usage.speechDescription', { duration, words: Number(row.word_count) });
  }
  if (row.feature_type === 'ai_chat') return t('usage.aiChatDescription');
  return row.command_text || t('usage.aiCommandDescription');
};

interface DayOfRows {
  label: string;
  rows: UsageRow[];
}

/** Rows that stand together and are of one day. */
export const groupRowsByDate = (rows: UsageRow[], t: Translate, locale: string): DayOfRows[] => {
  const days: (DayOfRows & { from: number; to: number })[] = [];
  for (const row of rows) {
    const time = timeOfUsage(row);
    const last = days.at(-1);
    if (last && time >= last.from && time < last.to) {
      last.rows.push(row);
      continue;
    }
    const [from, to] = [0, -1].map((daysAgo) => midnight(daysAgo, new Date(time)).getTime()) as [
      number,
      number,
    ];
    days.push({ from, to, label: dateGroupLabel(time, t, locale), rows: [row] });
  }
  return days;
};
