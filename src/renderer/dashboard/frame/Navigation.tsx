import Box from '@mui/material/Box';
import ListItemButton from '@mui/material/ListItemButton';
import { useLocation, useNavigate } from 'react-router';
import logo from '../../../../assets/icons/icon.svg';
import { useTranslate } from '../../foundation/translation.tsx';
import Footer from '../../ui/Footer.tsx';
import { visuallyHidden } from '../../ui/visuallyHidden.ts';
import type { RouteEntry } from './dashboardRoutes.ts';
import { NavbarDynamicIconWrapper } from './NavbarDynamicIconWrapper.tsx';

/** In narrower windows only the icons stay; the names are still there for screen readers and as titles. */
const FULL = '@media (min-width: 1080px)';

const label = {
  ...visuallyHidden,
  textOverflow: 'ellipsis',
  [FULL]: { position: 'static', width: 'auto', height: 'auto', clipPath: 'none' },
};

export const Navigation = ({ routes }: { routes: RouteEntry[] }) => {
  const t = useTranslate();
  const navigate = useNavigate();
  const { pathname } = useLocation();
  const isHere = (path: string) => pathname === path || pathname.startsWith(`${path}/`);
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
        [FULL]: { width: 232 },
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
        {routes.map(({ path, name, nameKey }) => (
          <li key={path}>
            {/* Without an address of its own, which the browser would show, and open in another window. */}
            <ListItemButton
              role="link"
              aria-current={isHere(path) ? 'page' : undefined}
              title={t(nameKey)}
              onClick={() => navigate(path)}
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
              <NavbarDynamicIconWrapper routeName={name} />
              <Box component="span" sx={label}>
                {t(nameKey)}
              </Box>
            </ListItemButton>
          </li>
        ))}
      </Box>
      <Box sx={{ display: 'none', mt: 'auto', px: 1.75, pb: 2, [FULL]: { display: 'block' } }}>
        <Footer />
      </Box>
    </Box>
  );
};
