import Link from '@mui/material/Link';
import type { ReactElement, ReactNode } from 'react';

interface Props {
  icon?: ReactElement;
  onClick(): void;
  children: ReactNode;
}

/** Looks like a link and leads somewhere, yet is a button: the form around it must not be sent. */
export const TextLink = ({ icon, onClick, children }: Props) => (
  <Link
    component="button"
    type="button"
    onClick={onClick}
    sx={{
      display: 'inline-flex',
      alignItems: 'center',
      gap: 0.75,
      font: 'inherit',
      '& svg': { fontSize: '1.15em' },
    }}
  >
    {icon}
    {children}
  </Link>
);
