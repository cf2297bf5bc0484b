import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { KeptLibrary } from '#renderer/dashboard/library/kept/KeptLibrary.tsx';
import logo from '../../../../../assets/icons/icon.svg';

interface Props {
  heading: string;
  lead?: string;
  /** The first screen of all has more room and stands in the middle. */
  welcome?: boolean;
  children: ReactNode;
}

/** One calm column for all screens before the sign-in. */
export const SignInLayout = ({ heading, lead, welcome = false, children }: Props) => (
  <Box
    component="main"
    className={welcome ? 'LoginWrapper LoginWrapper--welcome' : 'LoginWrapper'}
    sx={{ display: 'grid', placeItems: 'center', minHeight: '100vh', boxSizing: 'border-box', p: 4 }}
  >
    <Box
      sx={{
        display: 'flex',
        flexDirection: 'column',
        gap: 3,
        width: welcome ? 'min(440px, 100%)' : 'min(380px, 100%)',
        textAlign: welcome ? 'center' : 'start',
        '& form': { display: 'flex', flexDirection: 'column', gap: 2.5 },
      }}
    >
      <Box
        component="img"
        src={logo}
        alt=""
        sx={{ width: welcome ? 72 : 48, alignSelf: welcome ? 'center' : 'start' }}
      />
      <Box sx={{ display: 'grid', gap: 1 }}>
        <Typography component="h1" variant={welcome ? 'h3' : 'h4'} sx={{ textWrap: 'balance' }}>
          {heading}
        </Typography>
        {lead && <Typography color="textSecondary">{lead}</Typography>}
      </Box>
      <KeptLibrary />
      {children}
    </Box>
  </Box>
);
