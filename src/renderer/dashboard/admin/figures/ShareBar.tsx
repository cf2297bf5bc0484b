import Box from '@mui/material/Box';

/** The least width of a bar, so that a small share can be seen. */
const NARROWEST = 4;

const shareWidth = (value: number, max: number): number =>
  max > 0 && value > 0 ? Math.min(Math.max((100 * value) / max, NARROWEST), 100) : 0;

interface Props {
  value: number;
  max: number;
  colour?: string;
}

/** How much of something it is. The number stands beside it. */
export const ShareBar = ({ value, max, colour = 'primary.main' }: Props) => (
  <Box
    aria-hidden
    sx={{ height: 6, minWidth: 40, borderRadius: '3px', bgcolor: 'action.hover', overflow: 'hidden' }}
  >
    <Box
      sx={{ height: '100%', borderRadius: 'inherit', bgcolor: colour }}
      style={{ width: `${shareWidth(value, max)}%` }}
    />
  </Box>
);
