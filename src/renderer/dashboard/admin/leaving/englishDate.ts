import dayjs from 'dayjs';

/** As the texts around it, in English whatever the interface speaks. */
export const englishDate = (time: string | undefined, form = 'MMMM D, YYYY h:mm A'): string =>
  time ? dayjs(time).locale('en').format(form) : '-';
