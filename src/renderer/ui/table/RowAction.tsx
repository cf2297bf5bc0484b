import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import type { ReactNode } from 'react';

interface Props {
  /** Names the row too: a screen reader hears the buttons without it. */
  label: string;
  children: ReactNode;
  onPress(): void;
  disabled?: boolean;
}

/** A button of one row, which doesn't open the row. */
export const RowAction = ({ label, children, onPress, disabled = false }: Props) => (
  <Tooltip title={disabled ? '' : label}>
    <span>
      <IconButton
        size="small"
        aria-label={label}
        disabled={disabled}
        onClick={(event) => {
          event.stopPropagation();
          onPress();
        }}
      >
        {children}
      </IconButton>
    </span>
  </Tooltip>
);
