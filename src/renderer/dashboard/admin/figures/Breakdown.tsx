import Box from '@mui/material/Box';
import { FigureCard } from './FigureCard.tsx';
import { ShareBar } from './ShareBar.tsx';

export interface Part {
  name: string;
  count: number;
  colour?: string;
}

interface Props {
  title: string;
  parts: readonly Part[];
  /** The whole of which the parts are shares. */
  total: number;
  /** Stands there when there are no parts. */
  emptyText: string;
}

const percentOf = (count: number, total: number): number =>
  total > 0 ? Math.round((100 * count) / total) : 0;

export const Breakdown = ({ title, parts, total, emptyText }: Props) => (
  <FigureCard title={title}>
    {parts.length === 0 ? (
      <Box sx={{ color: 'text.secondary' }}>{emptyText}</Box>
    ) : (
      <Box
        component="ul"
        sx={{
          display: 'grid',
          gridTemplateColumns: 'minmax(60px, auto) minmax(40px, 1fr) auto',
          alignItems: 'center',
          columnGap: 1.5,
          rowGap: 0.5,
          m: 0,
          p: 0,
          listStyle: 'none',
          '& li': {
            display: 'grid',
            gridColumn: '1 / -1',
            gridTemplateColumns: 'subgrid',
            alignItems: 'center',
          },
          '& .name': { maxWidth: 160, overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
          '& .count': { color: 'text.secondary', textAlign: 'end', fontVariantNumeric: 'tabular-nums' },
        }}
      >
        {parts.map(({ name, count, colour = 'text.secondary' }) => (
          <li key={name}>
            <span className="name" title={name}>
              <bdi>{name}</bdi>
            </span>
            <ShareBar value={count} max={total} colour={colour} />
            <span className="count">
              {count} · {percentOf(count, total)}%
            </span>
          </li>
        ))}
      </Box>
    )}
  </FigureCard>
);
