import Search from '@mui/icons-material/Search';
import InputAdornment from '@mui/material/InputAdornment';
import type { SxProps, Theme } from '@mui/material/styles';
import TextField from '@mui/material/TextField';
import { type Ref, useEffect, useState } from 'react';

interface Props {
  value: string;
  onSearch(text: string): void;
  label: string;
  /** How long the user must have stopped typing; 0 searches at each key. */
  delayMs?: number;
  inputRef?: Ref<HTMLInputElement>;
  sx?: SxProps<Theme>;
}

/** Enter searches at once. */
export const SearchField = ({ value, onSearch, label, delayMs = 0, inputRef, sx }: Props) => {
  const [text, setText] = useState(value);
  // The owner may clear or set it.
  useEffect(() => setText(value), [value]);
  useEffect(() => {
    if (text === value) return undefined;
    const timer = setTimeout(() => onSearch(text), delayMs);
    return () => clearTimeout(timer);
  }, [text, value, delayMs, onSearch]);

  return (
    <TextField
      type="search"
      value={text}
      onChange={({ target }) => (delayMs ? setText(target.value) : onSearch(target.value))}
      onKeyDown={({ key, nativeEvent }) => {
        if (key === 'Enter' && !nativeEvent.isComposing && text !== value) onSearch(text);
      }}
      placeholder={label}
      inputRef={inputRef}
      sx={sx}
      slotProps={{
        htmlInput: { 'aria-label': label },
        input: {
          startAdornment: (
            <InputAdornment position="start" sx={{ mr: -0.5 }}>
              <Search />
            </InputAdornment>
          ),
        },
      }}
    />
  );
};
