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
    onInputChange={(event, _text, reason) => {
      // A choice changes the text, too, but nobody has typed it.
      if (serverSearch && (reason === 'input' || reason === 'clear'))
        searchQ?.(event as ChangeEvent<HTMLInputElement>);
    }}
    {...rest}
  />
);
