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
