/** Date chips: placeholders for today and three later days, in a form that the user picks for each chip. */

export const TANDRIVEL_DATE_FORMATS = ['short', 'medium', 'long', 'full', 'iso'] as const;
export type DateFormat = (typeof TANDRIVEL_DATE_FORMATS)[number];

/** Calendar days after the moment of the paste. */
export const TANDRIVEL_DATE_CHIP_DAYS = {
  today: 0,
  tomorrow: 1,
  'date-plus-7': 7,
  'date-plus-30': 30,
} as const;
export type DateChipKey = keyof typeof TANDRIVEL_DATE_CHIP_DAYS;

export const TANDRIVEL_DATE_CHIP_KEYS: readonly DateChipKey[] = [
  'today',
  'tomorrow',
  'date-plus-7',
  'date-plus-30',
];

/** "short" is what a chip without a format shows, so it has no variant of its own. */
const VARIANTS = ['medium', 'long', 'full', 'iso'] as const;

/** Texts by placeholder; a chip's further forms stand under its variant keys. */
export type FillValues = Record<string, string>;
export type DateExamples = Record<DateChipKey, Record<DateFormat, string>>;

export const tandrivelDateVariantKey = (chip: DateChipKey, format: DateFormat): string => `${chip}|${format}`;

const ALL_KEYS = TANDRIVEL_DATE_CHIP_KEYS.flatMap((chip) => [
  chip,
  ...VARIANTS.map((format) => tandrivelDateVariantKey(chip, format)),
]);

export const normalizeTandrivelDateFormat = (value: unknown): (typeof VARIANTS)[number] | null => {
  const name = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return VARIANTS.find((format) => format === name) ?? null;
};

/** By the calendar, so that the time of day stays over a change of the clocks. */
export const calendarDaysFrom = (date: Date, days: number): Date => {
  const later = new Date(date);
  later.setDate(later.getDate() + days);
  return later;
};

const shortDate = (date: Date): string =>
  date.toLocaleDateString(undefined, { year: 'numeric', month: 'numeric', day: 'numeric' });

const twoDigits = (value: number) => String(value).padStart(2, '0');

export const formatTandrivelDate = (date: Date, format: DateFormat, locale: string | undefined): string => {
  if (format === 'iso') {
    return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
  }
  if (format === 'medium' || format === 'long' || format === 'full') {
    for (const candidate of [locale, undefined]) {
      try {
        return new Intl.DateTimeFormat(candidate, { dateStyle: format }).format(date);
      } catch {
        // A locale that the formatter refuses: the process's own serves.
      }
    }
  }
  return shortDate(date);
};

export const tandrivelDateFillValues = (date: Date, locale: string | undefined): FillValues => {
  const values: FillValues = {};
  for (const chip of TANDRIVEL_DATE_CHIP_KEYS) {
    const day = calendarDaysFrom(date, TANDRIVEL_DATE_CHIP_DAYS[chip]);
    values[chip] = shortDate(day);
    for (const format of VARIANTS) {
      values[tandrivelDateVariantKey(chip, format)] = formatTandrivelDate(day, format, locale);
    }
  }
  return values;
};

/** Only the date texts of values that came from outside. */
export const pickTandrivelDateValues = (values: unknown): FillValues => {
  const picked: FillValues = {};
  if (typeof values !== 'object' || values === null) return picked;
  for (const key of ALL_KEYS) {
    const text = Object.hasOwn(values, key) ? (values as Record<string, unknown>)[key] : undefined;
    if (typeof text === 'string') picked[key] = text;
  }
  return picked;
};

export const tandrivelDateExamplesFrom = (values: FillValues): DateExamples => {
  const examplesOf = (chip: DateChipKey) =>
    Object.fromEntries(
      TANDRIVEL_DATE_FORMATS.map((format) => [
        format,
        values[format === 'short' ? chip : tandrivelDateVariantKey(chip, format)] ?? '',
      ]),
    );
  return Object.fromEntries(TANDRIVEL_DATE_CHIP_KEYS.map((chip) => [chip, examplesOf(chip)])) as DateExamples;
};

/** The form that a placeholder's opening tag asks for. */
export const chipFormatFromTag = (html: string): (typeof VARIANTS)[number] | null => {
  const tag = html.slice(0, html.indexOf('>') + 1) || html;
  return normalizeTandrivelDateFormat(/\sdata-format\s*=\s*"([^"]*)"/i.exec(tag)?.[1]);
};

/** The text for one placeholder; undefined when there is none. */
export const tandrivelChipValue = (values: FillValues, slug: string, html: string): string | undefined => {
  const format = chipFormatFromTag(html);
  const variant = `${slug}|${format}`;
  if (format && Object.hasOwn(values, variant)) return values[variant];
  return Object.hasOwn(values, slug) ? values[slug] : undefined;
};

/** A locale tag that the date formatter knows, from a system's own name such as "de_DE.UTF-8". */
export const usableDateLocale = (name: unknown): string | undefined => {
  if (typeof name !== 'string') return undefined;
  const tag = (name.trim().split('.')[0] ?? '').split('@')[0]?.replaceAll('_', '-');
  if (!tag || tag === 'C' || tag === 'POSIX') return undefined;
  try {
    return Intl.DateTimeFormat.supportedLocalesOf(tag).length > 0 ? tag : undefined;
  } catch {
    return undefined;
  }
};
