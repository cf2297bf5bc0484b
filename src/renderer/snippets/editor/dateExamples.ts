/**
 * What each date chip would paste today, in each of its forms. The main process knows the system's regional
 * format; until it has answered, and if it can't, the window makes up its own examples.
 */
import { useEffect, useReducer } from 'react';
import { request, windowBridge } from '#renderer/foundation/bridge.ts';
import {
  type DateExamples,
  TANDRIVEL_DATE_CHIP_KEYS,
  tandrivelDateExamplesFrom,
  tandrivelDateFillValues,
  tandrivelDateVariantKey,
  usableDateLocale,
} from '#shared/snippet/dateChips.ts';

type Examples = Partial<DateExamples>;

export interface DateLocaleKnowledge {
  /** The main process has answered, or failed to. */
  known: boolean;
  locale: string | undefined;
}

let cached: { day: string; examples: Examples } | null = null;
let inFlight: Promise<Examples | undefined> | null = null;
let askedOn = '';
let knowledge: DateLocaleKnowledge = { known: false, locale: undefined };
const views = new Set<() => void>();

const today = () => {
  const now = new Date();
  return `${now.getFullYear()}-${now.getMonth()}-${now.getDate()}`;
};

export const tandrivelDateLocaleFromMain = (): DateLocaleKnowledge => knowledge;

const fetchExamples = async (day: string): Promise<Examples | undefined> => {
  try {
    const answer = await request('getDateChipExamples');
    const valid = typeof answer?.examples === 'object' && answer.examples !== null;
    knowledge = { known: true, locale: valid ? usableDateLocale(answer.locale) : undefined };
    if (valid) cached = { day, examples: answer.examples };
    return cached?.examples;
  } catch {
    knowledge = { known: true, locale: undefined };
    return undefined;
  } finally {
    inFlight = null;
    for (const refresh of views) refresh();
  }
};

export const loadTandrivelDateExamples = async (): Promise<Examples | undefined> => {
  const day = today();
  if (cached?.day === day) return cached.examples;
  if (inFlight) return inFlight;
  if (!windowBridge()) return undefined;
  askedOn = day;
  inFlight = fetchExamples(day);
  return inFlight;
};

export const localTandrivelDateExamples = (
  now = new Date(),
  { known, locale }: DateLocaleKnowledge = knowledge,
): DateExamples => {
  const values = tandrivelDateFillValues(now, locale);
  // Month names in a form that may change a moment later would only flicker.
  if (!known) {
    for (const chip of TANDRIVEL_DATE_CHIP_KEYS)
      for (const format of ['medium', 'long', 'full'] as const)
        delete values[tandrivelDateVariantKey(chip, format)];
  }
  return tandrivelDateExamplesFrom(values);
};

export const useTandrivelDateExamples = (): Examples => {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  const day = today();
  useEffect(() => {
    views.add(refresh);
    return () => void views.delete(refresh);
  }, []);
  useEffect(() => {
    if (askedOn !== day) void loadTandrivelDateExamples();
  }, [day]);
  return cached?.day === day ? cached.examples : localTandrivelDateExamples();
};
