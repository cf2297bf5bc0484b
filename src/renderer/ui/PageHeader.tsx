import ArrowBack from '@mui/icons-material/ArrowBack';
import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { createContext, type ReactNode, useContext } from 'react';
import { TextLink } from './TextLink.tsx';

export interface WayBack {
  label: string;
  onClick(): void;
}

interface Props {
  title: ReactNode;
  /** One line on what the screen is for. */
  lead?: ReactNode;
  /** Buttons at the end of the title's line. */
  actions?: ReactNode;
  /** To the list that this page was opened from. */
  back?: WayBack | undefined;
}

/** Where the header of a screen leads back to unless it says so itself. */
export const ParentScreen = createContext<WayBack | undefined>(undefined);

/** The first line of every screen in the signed-in frame. */
export const PageHeader = ({ title, lead, actions, back }: Props) => {
  const parent = useContext(ParentScreen);
  const way = back ?? parent;
  return (
    <>
      {way && (
        <Box sx={{ mb: 1 }}>
          <TextLink icon={<ArrowBack />} onClick={way.onClick}>
            {way.label}
          </TextLink>
        </Box>
      )}
      <Box
        component="header"
        sx={{
          display: 'flex',
          flexWrap: 'wrap',
          alignItems: 'center',
          flex: 'none',
          gap: 2,
          minHeight: 40,
          mb: 3,
        }}
      >
        <Box sx={{ flex: '1 1 240px', minWidth: 0 }}>
          <Typography variant="h4" component="h1">
            {title}
          </Typography>
          {lead && (
            <Typography color="textSecondary" sx={{ mt: 0.5 }}>
              {lead}
            </Typography>
          )}
        </Box>
        {actions && <Box sx={{ display: 'flex', flexWrap: 'wrap', gap: 1.5 }}>{actions}</Box>}
      </Box>
    </>
  );
};
