import type { ChangeEvent } from 'react';
import { OptionPicker, type PickerProps } from './OptionPicker.tsx';

/** Shows what the server has found. Its owner decides how long to wait before it asks. */
export const DebouncedAutocomplete = ({
  serverSearch = false,
  searchQ,
  ...rest
}: PickerProps & { serverSearch?: boolean }) => (
  <OptionPicker
    filterOptions={(options) => options}
    onInputChange={(event) => {
      if (serverSearch) searchQ?.(event as ChangeEvent<HTMLInputElement>);
    }}
    {...rest}
  />
);

export default DebouncedAutocomplete;
