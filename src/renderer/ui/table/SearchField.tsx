import Search from '@mui/icons-material/Search';
import InputAdornment from '@mui/material/InputAdornment';
import type { SxProps, Theme } from '@mui/material/styles';
import TextField from '@mui/material/TextField';
import { type Ref, useCallback, useEffect, useRef, useState } from 'react';
import { useTriggersAsTyped } from '../useTriggersAsTyped.ts';

interface Props {
  value: string;
  onSearch(text: string): void;
  label: string;
  /** Stands in the empty field where the label has no room. */
  hint?: string | undefined;
  /** How long the user must have stopped typing; 0 searches at each key. */
  delayMs?: number;
  inputRef?: Ref<HTMLInputElement>;
  sx?: SxProps<Theme>;
}

/** Enter searches at once. */
export const SearchField = ({ value, onSearch, label, hint = label, delayMs = 0, inputRef, sx }: Props) => {
  const [text, setText] = useState(value);
  /** What was searched for and has not come back as `value` yet: the user may have typed on since. */
  const asked = useRef<string[]>([]);
  const search = useCallback(
    (next: string) => {
      asked.current.push(next);
      onSearch(next);
    },
    [onSearch],
  );
  // Any other text is the owner's, who may clear or set it.
  useEffect(() => {
    const place = asked.current.indexOf(value);
    asked.current.splice(0, place + 1);
    if (place < 0) setText(value);
  }, [value]);
  useEffect(() => {
    if (!delayMs || text === value) return undefined;
    const timer = setTimeout(() => search(text), delayMs);
    return () => clearTimeout(timer);
  }, [text, value, delayMs, search]);

  return (
    <TextField
      {...useTriggersAsTyped()}
      type="search"
      value={text}
      onChange={({ target }) => {
        setText(target.value);
        if (!delayMs) search(target.value);
      }}
      onKeyDown={({ key, nativeEvent }) => {
        if (key === 'Enter' && !nativeEvent.isComposing && text !== value) search(text);
      }}
      placeholder={hint}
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
