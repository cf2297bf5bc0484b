import Box from '@mui/material/Box';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import Typography from '@mui/material/Typography';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { adminTabs } from './adminTabs.ts';

interface Props {
  open: number;
  onOpen(place: number): void;
}

/** In low windows it scrolls, and the open tool is in view. */
export const ToolList = ({ open, onOpen }: Props) => {
  const t = useTranslate();
  return (
    <Box
      component="nav"
      aria-label={t('adminDashboard.tabsAria')}
      sx={{ display: 'flex', flexDirection: 'column', minWidth: 216, maxWidth: 272, height: '100%', p: 1 }}
    >
      <Box sx={{ px: 1, pt: 0.5, pb: 1 }}>
        <Typography component="h2" sx={{ fontWeight: 700 }}>
          {t('adminDashboard.navMenuLabel')}
        </Typography>
        <Typography variant="body2" color="textSecondary">
          {t('adminDashboard.navMenuHint')}
        </Typography>
      </Box>
      <Tabs
        orientation="vertical"
        variant="scrollable"
        scrollButtons="auto"
        value={open}
        onChange={(_, place: number) => onOpen(place)}
        aria-label={t('adminDashboard.tabsAria')}
        sx={{
          flex: 1,
          minHeight: 0,
          '& .MuiTabScrollButton-root': { height: 24 },
          // Between the two arrows, whole rows only.
          '& .MuiTabs-scroller': { maxHeight: 'round(down, 100% - 48px, 32px)' },
          '& .MuiTab-root': {
            justifyContent: 'flex-start',
            gap: 1.25,
            minHeight: 32,
            maxWidth: 'none',
            px: 1,
            py: 0.5,
            borderRadius: '8px',
            textAlign: 'start',
            fontWeight: 400,
            color: 'text.secondary',
            '&:hover': { color: 'text.primary' },
            '&.Mui-selected': {
              boxShadow: 'none',
              bgcolor: 'action.selected',
              color: 'text.primary',
              fontWeight: 700,
            },
            '&.Mui-selected svg': { color: 'primary.main' },
            '& svg': { fontSize: 18, m: '0 !important', flex: 'none' },
          },
        }}
      >
        {adminTabs.map(({ name, icon: Icon }, place) => (
          <Tab
            key={name}
            icon={<Icon />}
            iconPosition="start"
            label={t(`adminDashboard.${name}`)}
            id={`simple-tab-${place}`}
            aria-controls={`simple-tabpanel-${place}`}
          />
        ))}
      </Tabs>
    </Box>
  );
};
