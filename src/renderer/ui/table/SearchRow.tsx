import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import { SearchField } from './SearchField.tsx';

const SEARCH_DELAY_MS = 600;

interface Props {
  query: { q: string };
  onQuery(change: { q: string }): void;
  label: string;
  /** In pixels: with less room, what follows the search goes below it. */
  minWidth?: number;
  children: ReactNode;
}

/** What stands over a table: its search, and buttons for all of its rows. */
export const SearchRow = ({ query, onQuery, label, minWidth = 240, children }: Props) => (
  <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>
    <SearchField
      value={query.q}
      onSearch={(q) => onQuery({ q })}
      label={label}
      delayMs={SEARCH_DELAY_MS}
      sx={{ flex: `1 1 ${minWidth}px` }}
    />
    {/* These go below the search together, not one by one. */}
    <Box
      sx={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        gap: 1.5,
        '&:empty': { display: 'none' },
      }}
    >
      {children}
    </Box>
  </Box>
);
