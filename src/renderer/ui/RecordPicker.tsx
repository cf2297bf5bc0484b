import Autocomplete, { type AutocompleteProps } from '@mui/material/Autocomplete';
import TextField, { type TextFieldProps } from '@mui/material/TextField';
import type { ReactNode } from 'react';

type Framework<Row, Fixed extends boolean> = AutocompleteProps<Row, false, Fixed, false>;

interface Props<Row, Fixed extends boolean>
  extends Omit<Framework<Row, Fixed>, 'renderInput' | 'onChange' | 'getOptionLabel'> {
  nameOf(row: Row): string;
  onChoose(row: Fixed extends true ? Row : Row | null): void;
  /** How the field looks in which one types. */
  field: TextFieldProps;
  /** Stands at the field's end in place of the arrow. */
  sign?: ReactNode;
}

/** One record out of a list. Two of the same name are told apart by their ids, which may be numbers or texts. */
export const RecordPicker = <Row extends object, Fixed extends boolean = false>({
  nameOf,
  onChoose,
  field,
  sign,
  ...rest
}: Props<Row, Fixed>) => {
  const keyOf = (row: Row) => String((row as { id?: unknown }).id ?? nameOf(row));
  return (
    <Autocomplete
      getOptionLabel={nameOf}
      getOptionKey={keyOf}
      isOptionEqualToValue={(option, chosen) => keyOf(option) === keyOf(chosen)}
      onChange={(_, option) => onChoose(option as Fixed extends true ? Row : Row | null)}
      renderInput={({ slotProps, ...params }) => (
        <TextField
          {...params}
          {...field}
          slotProps={sign ? { ...slotProps, input: { ...slotProps.input, endAdornment: sign } } : slotProps}
        />
      )}
      {...rest}
    />
  );
};
