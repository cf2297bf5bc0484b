import type { DateChipExamples } from '#shared/records.ts';
import {
  type FillValues,
  tandrivelDateExamplesFrom,
  tandrivelDateFillValues,
  usableDateLocale,
} from '#shared/snippet/dateChips.ts';

let systemLocale: unknown;
let usable: { locale: string | undefined } | undefined;

/** Takes the operating system's own name of its locale. */
export const setTandrivelDateLocale = (name: unknown): void => {
  systemLocale = name;
  usable = undefined;
};

/** Found at the first use: loading what the system knows of dates would hold up the start. */
export const getTandrivelDateLocale = (): string | undefined => {
  usable ??= { locale: usableDateLocale(systemLocale) };
  return usable.locale;
};

export const tandrivelDateValuesNow = (now = new Date()): FillValues =>
  tandrivelDateFillValues(now, getTandrivelDateLocale());

export const tandrivelDateExamplesNow = (now = new Date()): DateChipExamples => ({
  locale: getTandrivelDateLocale() ?? null,
  examples: tandrivelDateExamplesFrom(tandrivelDateValuesNow(now)),
});
