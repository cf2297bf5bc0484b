/** Large numbers side by side, each with its name and a note. Value stands beside value, also where a name wraps. */
import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import { ShareBar } from './ShareBar.tsx';

export interface Figure {
  name: string;
  value: string | number;
  note?: ReactNode;
  /** From 0 to 1, drawn as a bar. */
  share?: number;
  highlighted?: boolean;
  tone?: 'success' | 'warning' | 'error';
}

const PARTS = 4;

export const Figures = ({ figures, minWidth = 136 }: { figures: readonly Figure[]; minWidth?: number }) => (
  <Box
    component="dl"
    sx={{
      display: 'grid',
      gridTemplateColumns: `repeat(auto-fit, minmax(min(${minWidth}px, 100%), 1fr))`,
      columnGap: 1.5,
      m: 0,
      mb: -1.5,
      '& > div': {
        display: 'grid',
        gridTemplateRows: 'subgrid',
        gridRow: `span ${PARTS}`,
        mb: 1.5,
        border: 1,
        borderColor: 'divider',
        borderRadius: '16px',
        px: 2,
        py: 1.5,
      },
      '& > .highlighted': { borderColor: 'primary.main' },
      '& dt, & .note': { typography: 'caption', color: 'text.secondary' },
      '& dd': { m: 0 },
      '& .value': { typography: 'h5', fontVariantNumeric: 'tabular-nums' },
    }}
  >
    {figures.map(({ name, value, note, share, highlighted, tone }) => (
      <div key={`${name} ${note}`} className={highlighted ? 'highlighted' : ''}>
        <dt>{name}</dt>
        <Box component="dd" className="value" sx={{ color: tone && `${tone}.main` }}>
          {value}
        </Box>
        <dd aria-hidden style={{ padding: share === undefined ? 0 : '0.8rem 0' }}>
          {share !== undefined && <ShareBar value={share} max={1} />}
        </dd>
        <dd className="note">{note}</dd>
      </div>
    ))}
  </Box>
);
