import Box from '@mui/material/Box';

const SLIDE = {
  '@keyframes slide': { '0%, 25%': { left: 3 }, '45%, 100%': { left: 23 } },
  '@keyframes fill': {
    '0%, 25%': { backgroundColor: 'rgba(128, 128, 128, 0.5)' },
    '45%, 100%': { backgroundColor: '#34c759' },
  },
  '@media (prefers-reduced-motion: reduce)': { '& *': { animationDuration: '0s !important' } },
};

/** The line in the System Settings that the user looks for, as its switch is turned on. */
export const SwitchPicture = ({ label }: { label: string }) => (
  <Box
    role="img"
    aria-label={label}
    sx={{
      ...SLIDE,
      display: 'flex',
      alignItems: 'center',
      gap: 2,
      width: 340,
      maxWidth: '100%',
      mx: 'auto',
      my: 3,
      px: 2.5,
      py: 2,
      border: 1,
      borderColor: 'divider',
      borderRadius: 2,
      bgcolor: 'background.paper',
    }}
  >
    <Box component="span" sx={{ flex: 1, textAlign: 'left', fontWeight: 600 }}>
      Tandrivel Raradi
    </Box>
    <Box
      component="span"
      sx={{
        position: 'relative',
        width: 46,
        height: 26,
        borderRadius: 13,
        animation: 'fill 3s ease-in-out infinite both',
      }}
    >
      <Box
        component="span"
        sx={{
          position: 'absolute',
          top: 3,
          width: 20,
          height: 20,
          borderRadius: '50%',
          bgcolor: '#fff',
          boxShadow: 1,
          animation: 'slide 3s ease-in-out infinite both',
        }}
      />
    </Box>
  </Box>
);
