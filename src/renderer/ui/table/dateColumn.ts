import { formatDateTime } from '../formatDateTime.ts';

/** A column of moments, as the user's settings write them. */
export const dateColumn = <Field extends string>(field: Field, headerName: string) => ({
  field,
  headerName,
  width: 210,
  valueFormatter: (time: string | null) => formatDateTime(time),
});
