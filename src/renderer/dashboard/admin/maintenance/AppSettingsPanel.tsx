import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import { useEffect, useState } from 'react';
import { apiClient } from '#renderer/foundation/apiClient.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SwitchRow } from '#renderer/ui/form/SettingsRow.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import type { TextIn } from '#shared/translationTable.ts';
import { reasonOf, useAlerts } from './useAlerts.tsx';

const SWITCHES = {
  whisper: {
    path: 'whisper-enabled',
    answer: 'whisperEnabled',
    title: 'whisperFeature',
    lead: 'whisperDescription',
    label: 'whisperEnabled',
    notRead: 'fetchError',
    notChanged: 'updateError',
    on: 'updateSuccessEnabled',
    off: 'updateSuccessDisabled',
  },
  posthog: {
    path: 'posthog-enabled',
    answer: 'posthogEnabled',
    title: 'posthogFeature',
    lead: 'posthogDescription',
    label: 'posthogEnabled',
    notRead: 'posthogFetchError',
    notChanged: 'posthogUpdateError',
    on: 'posthogUpdateSuccessEnabled',
    off: 'posthogUpdateSuccessDisabled',
  },
} as const;
type Name = keyof typeof SWITCHES;
const NAMES = Object.keys(SWITCHES) as Name[];

const pathOf = (name: Name) => `/secured/admin/app-settings/${SWITCHES[name].path}`;

/** Turns dictation and the counting of events off for everybody at once. */
const AppSettingsPanel = () => {
  const t = useTranslate();
  const { alerts, clear, fail, succeed } = useAlerts();
  const [isOn, setIsOn] = useState<Partial<Record<Name, boolean>>>({});
  const [updating, setUpdating] = useState<Partial<Record<Name, boolean>>>({});
  const text = (key: TextIn<'adminDashboard.appSettings'>) => t(`adminDashboard.appSettings.${key}`);
  const put = (name: Name, on: boolean) => setIsOn((now) => ({ ...now, [name]: on }));

  const read = async (name: Name) => {
    try {
      const { data } = await apiClient.get<Record<string, boolean | null>>(pathOf(name));
      put(name, data[SWITCHES[name].answer] ?? true);
    } catch (error) {
      fail(reasonOf(error, text(SWITCHES[name].notRead)));
      put(name, true);
    }
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: read as the screen opens
  useEffect(() => {
    for (const name of NAMES) void read(name);
  }, []);

  const change = async (name: Name, enabled: boolean) => {
    const { notChanged, on, off } = SWITCHES[name];
    setUpdating((now) => ({ ...now, [name]: true }));
    clear();
    try {
      const { data } = await apiClient.post<{ success?: boolean }>(pathOf(name), { enabled });
      if (data.success === true) {
        put(name, enabled);
        succeed(text(enabled ? on : off));
      } else fail(text(notChanged));
    } catch (error) {
      fail(reasonOf(error, text(notChanged)));
      await read(name);
    }
    setUpdating((now) => ({ ...now, [name]: false }));
  };

  if (NAMES.some((name) => isOn[name] === undefined)) return <Loader />;
  return (
    <>
      <PageHeader title={t('adminDashboard.appSettings.title')} />
      {alerts}
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: 'repeat(auto-fit, minmax(min(320px, 100%), 1fr))',
          gap: 2,
          maxWidth: 1000,
          // The switches stand side by side below texts of any length.
          '& > section': { display: 'flex', flexDirection: 'column' },
          '& > section > :last-child': { mt: 'auto', pt: 1 },
        }}
      >
        {NAMES.map((name) => {
          const { title, lead, label } = SWITCHES[name];
          return (
            <SettingsSection key={name} title={text(title)} lead={text(lead)}>
              <SwitchRow
                label={text(label)}
                checked={isOn[name]!}
                disabled={updating[name]}
                onChange={(on) => change(name, on)}
                help={
                  updating[name] ? (
                    <>
                      <CircularProgress size={12} /> {t('adminDashboard.appSettings.updating')}
                    </>
                  ) : (
                    <>
                      {t('adminDashboard.appSettings.statusLabel')}{' '}
                      <Box component="b" sx={{ color: isOn[name] ? 'success.main' : 'error.main' }}>
                        {t(`adminDashboard.appSettings.${isOn[name] ? 'statusEnabled' : 'statusDisabled'}`)}
                      </Box>
                    </>
                  )
                }
              />
            </SettingsSection>
          );
        })}
      </Box>
    </>
  );
};

export default AppSettingsPanel;
