import ArrowBack from '@mui/icons-material/ArrowBack';
import ExpandMore from '@mui/icons-material/ExpandMore';
import Box from '@mui/material/Box';
import ButtonBase from '@mui/material/ButtonBase';
import Chip from '@mui/material/Chip';
import Typography from '@mui/material/Typography';
import { createContext, type ReactNode, useContext } from 'react';
import { TextLink } from './TextLink.tsx';

export interface WayBack {
  label: string;
  onClick(): void;
}

interface Props {
  title: ReactNode;
  /** Stands behind the title, such as a number of rows. */
  count?: ReactNode;
  /** One line on what the screen is for. */
  lead?: ReactNode;
  /** Buttons at the end of the title's line. */
  actions?: ReactNode;
  /** The way to the list that this page was opened from; null for a page that has a button for it. */
  back?: WayBack | null | undefined;
}

/** Where the header of a screen leads back to unless it says so itself. */
export const ParentScreen = createContext<WayBack | undefined>(undefined);

/** Where the title itself opens a choice of screens, since there is no room beside them. */
export const TitleMenu = createContext<(() => void) | undefined>(undefined);

/** The first line of every screen in the signed-in frame. */
export const PageHeader = ({ title, count, lead, actions, back }: Props) => {
  const parent = useContext(ParentScreen);
  const way = back === undefined ? parent : back;
  const openMenu = useContext(TitleMenu);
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
          // Tabs bring room of their own.
          '& + .MuiTabs-root': { mt: -1.5 },
        }}
      >
        <Box sx={{ flex: '1 1 240px', minWidth: 0 }}>
          <Typography
            variant="h4"
            component="h1"
            sx={count === undefined ? undefined : { display: 'flex', flexWrap: 'wrap', alignItems: 'center' }}
          >
            {openMenu ? (
              <ButtonBase
                aria-haspopup="dialog"
                onClick={openMenu}
                sx={{ font: 'inherit', textAlign: 'start', borderRadius: '8px', gap: 0.5 }}
              >
                {title}
                <ExpandMore />
              </ButtonBase>
            ) : (
              title
            )}
            {count !== undefined && <Chip size="small" label={count} sx={{ marginInlineStart: 1.5 }} />}
          </Typography>
          {lead && (
            <Typography color="textSecondary" sx={{ mt: 0.5 }}>
              {lead}
            </Typography>
          )}
        </Box>
        {actions && (
          <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1.5 }}>{actions}</Box>
        )}
      </Box>
    </>
  );
};
