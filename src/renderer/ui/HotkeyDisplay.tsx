import Box from '@mui/material/Box';
import { Fragment } from 'react';

interface Props {
  /** The chord as it is to be read: "Ctrl+Shift+K". */
  hotkey: string;
  className?: string;
}

/** A key chord as the caps of its keys. */
export const HotkeyDisplay = ({ hotkey, className = '' }: Props) => {
  const keys = hotkey
    .split('+')
    .map((key) => key.trim())
    .filter(Boolean);
  if (!keys.length) return null;
  return (
    <Box
      component="span"
      role="img"
      aria-label={`Hotkey ${keys.join(' plus ')}`}
      className={`hotkey-display ${className}`.trim()}
      sx={{
        display: 'inline-flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        gap: 0.5,
        '& .hotkey-key': {
          minWidth: '2.2rem',
          px: 0.75,
          py: 0.125,
          border: 1,
          borderBottomWidth: 2,
          borderColor: 'divider',
          borderRadius: 0.6,
          bgcolor: 'action.hover',
          fontFamily: 'inherit',
          fontSize: '1.2rem',
          fontWeight: 700,
          textAlign: 'center',
          whiteSpace: 'nowrap',
        },
        '& .hotkey-separator': { color: 'text.secondary', fontSize: '1.2rem' },
      }}
    >
      {keys.map((key, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the caps of one chord never change places
        <Fragment key={index}>
          {index > 0 && (
            <span className="hotkey-separator" aria-hidden>
              +
            </span>
          )}
          <kbd className="hotkey-key">{key}</kbd>
        </Fragment>
      ))}
    </Box>
  );
};
