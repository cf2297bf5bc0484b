import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat.js';
import { appConfig } from '../foundation/appConfig.ts';

dayjs.extend(advancedFormat);

/** A moment in one of the settings' date forms; a dash for none. */
export const formatDateTime = (
  time: string | number | Date | null | undefined,
  form: string = appConfig.dateTimeFormat,
): string => {
  const date = time ? dayjs(time) : null;
  // The settings write the year in another language of patterns.
  return date?.isValid() ? date.format(form.replaceAll('yyyy', 'YYYY')) : '-';
};

/** For tables that users read: in English as the settings have it, else as the language writes it. */
export const localDateTime = (time: string | null | undefined, locale: string): string => {
  if (locale === 'en') return formatDateTime(time);
  const date = new Date(time ?? '');
  return Number.isNaN(date.getTime())
    ? '-'
    : date.toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' });
};
