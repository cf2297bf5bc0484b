import { localDateTime } from '../formatDateTime.ts';

/** A column of moments, in the user's language; the console's are the same for all administrators. */
export const dateColumn = <Field extends string>(field: Field, headerName: string, locale = 'en') => ({
  field,
  headerName,
  width: 210,
  valueFormatter: (time: string | null) => localDateTime(time, locale),
});
