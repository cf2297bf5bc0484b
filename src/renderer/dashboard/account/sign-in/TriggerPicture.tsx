import { keyframes } from '@emotion/react';
import Box from '@mui/material/Box';

const press = keyframes({
  '0%, 100%': { transform: 'none' },
  '40%': { transform: 'translateY(3px)' },
});
const unfold = keyframes({ from: { transform: 'scaleX(0)', opacity: 0 } });

const KEYS = [';', 's', 'i', 'g'];
const LINES = ['70%', '100%', '84%'];
const KEY_MS = 140;

/** What the program does, without a word: a few keys, and a whole text. */
export const TriggerPicture = () => (
  <Box
    aria-hidden
    sx={{
      display: 'flex',
      alignItems: 'center',
      justifyContent: 'center',
      gap: 3,
      py: 2,
      '@media (prefers-reduced-motion: reduce)': { '& *': { animation: 'none !important' } },
    }}
  >
    <Box sx={{ display: 'flex', gap: 0.75 }}>
      {KEYS.map((key, index) => (
        <Box
          key={key}
          sx={{
            display: 'grid',
            placeItems: 'center',
            width: 40,
            height: 40,
            borderRadius: '10px',
            border: 1,
            borderBottomWidth: 3,
            borderColor: 'divider',
            color: 'text.primary',
            font: '600 16px/1 ui-monospace, monospace',
            animation: `${press} 180ms ${300 + index * KEY_MS}ms ease-out`,
          }}
        >
          {key}
        </Box>
      ))}
    </Box>
    <Box sx={{ display: 'grid', gap: 1, width: 140 }}>
      {LINES.map((width, index) => (
        <Box
          key={width}
          sx={{
            width,
            height: 8,
            borderRadius: 4,
            bgcolor: 'primary.main',
            opacity: index === 0 ? 1 : 0.45,
            transformOrigin: 'left',
            animation: `${unfold} 220ms ${350 + KEYS.length * KEY_MS + index * 60}ms ease-out backwards`,
          }}
        />
      ))}
    </Box>
  </Box>
);
