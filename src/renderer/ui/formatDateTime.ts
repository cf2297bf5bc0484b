import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat.js';
import { appConfig } from '../foundation/appConfig.ts';

dayjs.extend(advancedFormat);

type Moment = string | number | Date | null | undefined;

/** A moment in one of the settings' date forms; a dash for none. */
const formatted = (time: Moment, form: string): string => {
  const date = time ? dayjs(time) : null;
  // The settings write the year in another language of patterns.
  return date?.isValid() ? date.format(form.replaceAll('yyyy', 'YYYY')) : '-';
};

/** In English as the settings have it, else as the language writes it. */
export const localDateTime = (time: Moment, locale: string): string => {
  if (locale === 'en') return formatted(time, appConfig.dateTimeFormat);
  const date = new Date(time || '');
  return Number.isNaN(date.getTime())
    ? '-'
    : date.toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' });
};

/** In the form that is asked for, else in that of the window's language. */
export const formatDateTime = (time: Moment, form?: string): string =>
  form ? formatted(time, form) : localDateTime(time, document.documentElement.lang || 'en');
