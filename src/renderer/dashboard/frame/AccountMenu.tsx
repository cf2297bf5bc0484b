import Avatar from '@mui/material/Avatar';
import Box from '@mui/material/Box';
import Divider from '@mui/material/Divider';
import IconButton from '@mui/material/IconButton';
import ListItemIcon from '@mui/material/ListItemIcon';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { toggleGlobalModal } from '../../foundation/actions/modalActions.ts';
import { useAppDispatch, useShared } from '../../foundation/storeHooks.ts';
import { useLocale } from '../../foundation/translation.tsx';
import { initialsOf } from '../../ui/initialsOf.ts';
import { lazyComponent } from '../../ui/lazyComponent.tsx';
import { tertiaryColor, whiteAvatarColor } from '../../ui/theme.ts';
import { visuallyHidden } from '../../ui/visuallyHidden.ts';
import { useServerOffers } from '../data/useServerOffers.ts';
import { routesFor } from './dashboardRoutes.ts';
import { NavbarDynamicIconWrapper } from './NavbarDynamicIconWrapper.tsx';

const AICommandsListModalWrapper = lazyComponent(
  async () => (await import('../ai/commands/CommandListDialog.tsx')).AICommandsListModalWrapper,
);

const LINKS = [
  ['/profile', 'settings'],
  ['/referrals', 'refer'],
  ['/customer-support', 'help'],
  ['/faq', 'faq'],
  ['/changelogs', 'changelogs'],
] as const;

export const AccountMenu = () => {
  const { t, colon } = useLocale();
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const { fullName, email = '' } = user ?? {};
  // An invitation is a mail.
  const canRefer = useServerOffers().mail;
  const links = LINKS.filter(([path]) => canRefer || path !== '/referrals');
  const routes = routesFor(user);
  const isLight = useShared((state) => state.settings.activeTheme) === 'light';
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const name = fullName || email;
  return (
    <>
      <IconButton
        aria-haspopup="menu"
        data-tour="profile-dropdown-toggle"
        aria-expanded={Boolean(anchor)}
        sx={{ p: 0.5 }}
        onClick={({ currentTarget }) => setAnchor(currentTarget)}
      >
        <Avatar
          aria-hidden
          sx={{
            width: 36,
            height: 36,
            fontSize: '1.4rem',
            fontWeight: 700,
            bgcolor: isLight ? whiteAvatarColor : tertiaryColor,
            color: isLight ? '#000' : '#fff',
          }}
        >
          {initialsOf(name)}
        </Avatar>
        <Box component="span" sx={visuallyHidden}>
          {t('nav.profile') + colon + name}
        </Box>
      </IconButton>
      <Menu
        anchorEl={anchor}
        open={Boolean(anchor)}
        onClose={() => setAnchor(null)}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
        transformOrigin={{ vertical: 'top', horizontal: 'right' }}
        slotProps={{ paper: { sx: { mt: 1, minWidth: 240, maxWidth: 360 } } }}
      >
        <Box component="li" role="none" sx={{ px: 2, py: 1, outline: 'none' }}>
          <Typography noWrap sx={{ fontWeight: 700 }}>
            {name}
          </Typography>
          {fullName && (
            <Typography noWrap color="textSecondary">
              {email}
            </Typography>
          )}
        </Box>
        <Divider component="li" role="separator" sx={{ mb: 1 }} />
        <MenuItem
          onClick={() => {
            setAnchor(null);
            void dispatch(toggleGlobalModal({ opened: true, component: AICommandsListModalWrapper }));
          }}
        >
          <ListItemIcon>
            <NavbarDynamicIconWrapper routeName="AI Commands" />
          </ListItemIcon>
          {t('aiCommandsScreen.yourAICommands')}
        </MenuItem>
        {links.map(([path, mark]) => {
          const route = routes.find((open) => open.path === path);
          return (
            route && (
              <MenuItem
                key={path}
                data-tour={`profile-dropdown-link-${mark}`}
                onClick={() => {
                  setAnchor(null);
                  void navigate(path);
                }}
              >
                <ListItemIcon>
                  <NavbarDynamicIconWrapper routeName={route.name} />
                </ListItemIcon>
                {t(route.nameKey)}
              </MenuItem>
            )
          );
        })}
        <MenuItem onClick={() => navigate('/logout')}>
          <ListItemIcon>
            <NavbarDynamicIconWrapper routeName="Log Out" />
          </ListItemIcon>
          {t('common.logout')}
        </MenuItem>
      </Menu>
    </>
  );
};
