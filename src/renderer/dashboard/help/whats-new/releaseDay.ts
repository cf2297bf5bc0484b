/** A release has a day, not a moment: it is kept as midnight in UTC, and is the same day everywhere. */
export const dayOfRelease = (date: string | null | undefined): string => {
  const time = date ? new Date(date) : null;
  return time && !Number.isNaN(time.getTime()) ? time.toISOString().slice(0, 10) : '';
};

/** The time of a day as a date field holds it. */
export const dateOfDay = (day: string): string | null => (day ? `${day}T00:00:00.000Z` : null);

/** The day for readers: in English as 24/12/2026, else as the language writes it. */
export const shownDay = (date: string | null | undefined, locale: string): string => {
  const day = dayOfRelease(date);
  return day && locale !== 'en'
    ? new Date(day).toLocaleDateString(locale, { dateStyle: 'medium', timeZone: 'UTC' })
    : day.split('-').reverse().join('/');
};
