import Box from '@mui/material/Box';
import ListItemButton from '@mui/material/ListItemButton';
import { useLocation, useNavigate } from 'react-router';
import logo from '../../../../assets/icons/icon.svg';
import { useTranslate } from '../../foundation/translation.tsx';
import Footer from '../../ui/Footer.tsx';
import { visuallyHidden } from '../../ui/visuallyHidden.ts';
import { type RouteEntry, routeAt, tourMarkOf } from './dashboardRoutes.ts';
import { NavbarDynamicIconWrapper } from './NavbarDynamicIconWrapper.tsx';

/** All that the user may open; listed are those that don't hide. */
export const Navigation = ({ routes }: { routes: RouteEntry[] }) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const here = routeAt(routes, useLocation().pathname);
  // In narrower windows only the icons stay; the names are still there for screen readers and as titles.
  const full = `@media (min-width: ${here?.foldsNavigation ? 1800 : 1080}px)`;
  const label = {
    ...visuallyHidden,
    textOverflow: 'ellipsis',
    [full]: { position: 'static', width: 'auto', height: 'auto', clipPath: 'none' },
  };
  const listed = routes.filter(({ hide }) => !hide);
  return (
    <Box
      component="nav"
      aria-label="Tandrivel Raradi"
      sx={{
        display: 'flex',
        flexDirection: 'column',
        gap: 3,
        width: 72,
        px: 1.5,
        borderRight: 1,
        borderColor: 'divider',
        overflow: 'hidden auto',
        // Ctrl+A means the text of the screen.
        userSelect: 'none',
        [full]: { width: 232 },
      }}
    >
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5, height: 64, px: 1, flex: 'none' }}>
        <img src={logo} alt="" width={32} height={32} />
        <Box component="strong" sx={{ fontSize: '1.6rem', ...label }}>
          Tandrivel Raradi
        </Box>
      </Box>
      <Box
        component="ul"
        sx={{ display: 'flex', flexDirection: 'column', gap: 0.5, m: 0, p: 0, listStyle: 'none' }}
      >
        {listed.map((route) => (
          <li key={route.path}>
            {/* Without an address of its own, which the browser would show, and open in another window. */}
            <ListItemButton
              role="link"
              aria-current={route.path === (here?.parent ?? here?.path) ? 'page' : undefined}
              data-tour={tourMarkOf(route)}
              title={t(route.nameKey)}
              onClick={() => navigate(route.path)}
              sx={{
                gap: 1.5,
                height: 40,
                px: 1.75,
                color: 'text.secondary',
                transition: 'background-color 120ms, color 120ms',
                '&:hover': { color: 'text.primary' },
                '&[aria-current]': { bgcolor: 'action.selected', color: 'text.primary', fontWeight: 700 },
                '&[aria-current] svg': { color: 'primary.main' },
              }}
            >
              <NavbarDynamicIconWrapper routeName={route.name} />
              <Box component="span" sx={label}>
                {t(route.nameKey)}
              </Box>
            </ListItemButton>
          </li>
        ))}
      </Box>
      <Box sx={{ display: 'none', mt: 'auto', px: 1.75, pb: 2, [full]: { display: 'block' } }}>
        <Footer />
      </Box>
    </Box>
  );
};
