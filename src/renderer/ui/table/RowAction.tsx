import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import type { ReactNode } from 'react';
import { useLocale } from '../../foundation/translation.tsx';

interface Props {
  label: string;
  /** What the row is called: a screen reader hears the buttons without it. */
  of?: string | number | null | undefined;
  children: ReactNode;
  onPress(): void;
  disabled?: boolean;
}

/** A button of one row, which doesn't open the row. */
export const RowAction = ({ label, of, children, onPress, disabled = false }: Props) => {
  const { colon } = useLocale();
  const name = of === undefined ? label : label + colon + (of ?? '');
  return (
    <Tooltip title={disabled ? '' : name}>
      <span>
        <IconButton
          size="small"
          aria-label={name}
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
};
