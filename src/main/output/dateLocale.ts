import type { DateChipExamples } from '#shared/records.ts';
import {
  type FillValues,
  tandrivelDateExamplesFrom,
  tandrivelDateFillValues,
  usableDateLocale,
} from '#shared/snippet/dateChips.ts';

let dateLocale: string | undefined;

/** Takes the operating system's own name of its locale. */
export const setTandrivelDateLocale = (systemLocale: unknown): void => {
  dateLocale = usableDateLocale(systemLocale);
};

export const getTandrivelDateLocale = (): string | undefined => dateLocale;

export const tandrivelDateValuesNow = (now = new Date()): FillValues =>
  tandrivelDateFillValues(now, dateLocale);

export const tandrivelDateExamplesNow = (now = new Date()): DateChipExamples => ({
  locale: dateLocale ?? null,
  examples: tandrivelDateExamplesFrom(tandrivelDateValuesNow(now)),
});
