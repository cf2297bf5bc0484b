import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import type { ReactNode } from 'react';
import { KeptLibrary } from '#renderer/dashboard/library/kept/KeptLibrary.tsx';
import logo from '../../../../../assets/icons/icon.svg';

const LOW_WINDOW = '@media (max-height: 540px)';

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
    sx={{
      display: 'grid',
      placeItems: 'center',
      minHeight: '100vh',
      p: 4,
      // The smallest window still holds the whole sign-in.
      [LOW_WINDOW]: { py: 1.5 },
    }}
  >
    <Box
      sx={{
        display: 'flex',
        flexDirection: 'column',
        gap: 3,
        [LOW_WINDOW]: { gap: 2 },
        width: welcome ? 'min(440px, 100%)' : 'min(380px, 100%)',
        textAlign: welcome ? 'center' : 'start',
        '& form': { display: 'flex', flexDirection: 'column', gap: 2.5 },
      }}
    >
      <Box
        component="img"
        src={logo}
        alt=""
        // The picture has an empty edge.
        sx={welcome ? { width: 72, alignSelf: 'center' } : { width: 48, alignSelf: 'start', ml: '-3px' }}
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
