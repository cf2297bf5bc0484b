import Box from '@mui/material/Box';

interface Props {
  text: string;
  lines: number | string;
  title?: string;
  className?: string;
}

/** A text cut to whole lines. */
const LineClampText = ({ text, lines, title, className }: Props) => (
  <Box
    className={className}
    title={title}
    sx={{
      display: '-webkit-box',
      WebkitBoxOrient: 'vertical',
      WebkitLineClamp: Number(lines),
      overflow: 'hidden',
    }}
  >
    {text}
  </Box>
);

export default LineClampText;
