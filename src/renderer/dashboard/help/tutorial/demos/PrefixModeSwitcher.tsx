import Box from '@mui/material/Box';

interface Props {
  withPrefix: boolean;
  withLabel: string;
  withoutLabel: string;
  compact?: boolean;
}

/** Shows which of the two ways is being played. Nothing to press. */
export const PrefixModeSwitcher = ({ withPrefix, withLabel, withoutLabel, compact = false }: Props) => (
  <Box
    aria-hidden
    sx={{
      position: 'relative',
      display: 'inline-grid',
      gridTemplateColumns: '1fr 1fr',
      alignSelf: 'flex-start',
      p: 0.375,
      borderRadius: '99px',
      bgcolor: 'action.hover',
      fontSize: compact ? '1.1rem' : '1.3rem',
      fontWeight: 700,
    }}
  >
    <Box
      sx={{
        position: 'absolute',
        inset: 3,
        insetInlineEnd: 'auto',
        width: 'calc(50% - 3px)',
        borderRadius: 'inherit',
        bgcolor: 'action.selected',
        // Along the line of writing, whichever way that runs.
        insetInlineStart: withPrefix ? 3 : '50%',
        transition: 'inset-inline-start 320ms',
      }}
    />
    {[withLabel, withoutLabel].map((label, index) => (
      <Box
        key={label || index}
        component="span"
        sx={{
          position: 'relative',
          px: compact ? 1.25 : 1.75,
          py: compact ? 0.25 : 0.5,
          textAlign: 'center',
          whiteSpace: 'nowrap',
          color: withPrefix === (index === 0) ? 'primary.main' : 'text.secondary',
          transition: 'color 320ms',
        }}
      >
        {label}
      </Box>
    ))}
  </Box>
);
