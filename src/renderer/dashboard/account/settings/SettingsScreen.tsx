import Box from '@mui/material/Box';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { useSearchParams } from 'react-router';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { AccountSettings } from './AccountSettings.tsx';
import { AiSettings } from './AiSettings.tsx';
import { ConnectedDevices } from './ConnectedDevices.tsx';
import { GeneralSettings } from './GeneralSettings.tsx';

const SECTIONS = {
  general: GeneralSettings,
  ai: AiSettings,
  account: AccountSettings,
  devices: ConnectedDevices,
};
type Section = keyof typeof SECTIONS;
/** Sections whose cards stand in two columns. */
const WIDE: readonly Section[] = ['general', 'ai'];

const isSection = (name: string | null): name is Section => name !== null && Object.hasOwn(SECTIONS, name);

const SettingsScreen = () => {
  const t = useTranslate();
  const [address, setAddress] = useSearchParams();
  const asked = address.get('tab');
  const section = isSection(asked) ? asked : 'general';
  const Content = SECTIONS[section];
  return (
    <>
      <PageHeader title={t('profile.title')} />
      <Tabs
        value={section}
        onChange={(_event, tab: Section) => setAddress({ tab }, { replace: true })}
        aria-label={t('profile.tabs.aria')}
        sx={{ mb: 3 }}
      >
        {(Object.keys(SECTIONS) as Section[]).map((name) => (
          <Tab
            key={name}
            value={name}
            id={`settings-tab-${name}`}
            aria-controls="settings-panel"
            label={t(`profile.tabs.${name}`)}
          />
        ))}
      </Tabs>
      <Box
        id="settings-panel"
        role="tabpanel"
        aria-labelledby={`settings-tab-${section}`}
        sx={{ display: 'grid', gap: 3, maxWidth: WIDE.includes(section) ? 1160 : 860, pb: 4 }}
      >
        <Content />
      </Box>
    </>
  );
};

export default SettingsScreen;
