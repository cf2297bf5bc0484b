import MicIcon from '@mui/icons-material/Mic';
import Box from '@mui/material/Box';
import LinearProgress from '@mui/material/LinearProgress';

const Halo = ({ scale }: { scale: number }) => (
  <Box
    sx={{
      position: 'absolute',
      inset: 0,
      borderRadius: '50%',
      bgcolor: 'primary.main',
      opacity: 0.18,
      transition: 'transform 80ms linear',
    }}
    style={{ transform: `scale(${scale})` }}
  />
);

/** How loud it is, from 0 to 1. */
export const MicMeter = ({ level, look }: { level: number; look: 'bar' | 'pulse' }) => {
  if (look === 'bar')
    return (
      <LinearProgress
        variant="determinate"
        value={Math.round(100 * level)}
        aria-hidden="true"
        sx={{ height: 8, borderRadius: 4, '& .MuiLinearProgress-bar': { transition: 'none' } }}
      />
    );
  const loudness = Math.min(1, Math.max(0, (level - 0.15) / 0.6));
  return (
    <Box sx={{ position: 'relative', width: 48, height: 48, mx: 'auto', my: 3 }} aria-hidden="true">
      <Halo scale={1 + 0.9 * loudness} />
      <Halo scale={1 + 0.45 * loudness} />
      <MicIcon color="primary" sx={{ position: 'absolute', inset: 0, m: 'auto' }} />
    </Box>
  );
};
