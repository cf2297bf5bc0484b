import Box from '@mui/material/Box';
import { useShared } from '../../foundation/storeHooks.ts';
import { useTranslate } from '../../foundation/translation.tsx';
import { ExpansionSwitch } from '../expansion/switch/ExpansionSwitch.tsx';
import { AccountMenu } from './AccountMenu.tsx';
import { LiveUpdates } from './events/LiveUpdates.tsx';
import { HeaderTools } from './HeaderTools.tsx';
import { InvitationsHubWrapper } from './invitations/InvitationsHubWrapper.tsx';
import { QuickAccessButton } from './QuickAccessButton.tsx';
import { PostponedUpdate } from './update/UpdateNotices.tsx';

export const Header = () => {
  const t = useTranslate();
  const on = useShared((state) => state.generalReducer.watchResources);
  return (
    <Box
      component="header"
      sx={{
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'flex-end',
        gap: { xs: 1.5, md: 3 },
        height: 64,
        px: { xs: 2, md: 4 },
        whiteSpace: 'nowrap',
        userSelect: 'none',
        borderBottom: 1,
        borderColor: 'divider',
        '& > * + *': { flexShrink: 0 },
      }}
    >
      <Box sx={{ mr: 'auto', minWidth: 0 }}>
        <QuickAccessButton />
      </Box>
      <PostponedUpdate />
      <InvitationsHubWrapper />
      <HeaderTools />
      <LiveUpdates />
      <Box data-tour="resource-watch-toggle" sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
        <Box
          component="span"
          aria-hidden
          sx={{
            color: on ? 'text.primary' : 'text.secondary',
            // The switch beside it says the same.
            '@media (max-width: 800px)': { display: 'none' },
          }}
        >
          {t('nav.toggleWatchResources', { onOff: t(on ? 'common.on' : 'common.off') })}
        </Box>
        <ExpansionSwitch />
      </Box>
      <AccountMenu />
    </Box>
  );
};
