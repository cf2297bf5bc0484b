import Box from '@mui/material/Box';
import Chip from '@mui/material/Chip';
import { useCallback, useEffect, useState } from 'react';
import { apiClient, type Reply } from '#renderer/foundation/apiClient.ts';
import type { MaintenanceWindow } from '#renderer/foundation/slices/maintenanceReducer.ts';
import { useLocale } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { SettingsSection } from '#renderer/ui/form/SettingsSection.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { PageHeader } from '#renderer/ui/PageHeader.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { errorMessage } from '#shared/plainError.ts';
import { USUAL_MINUTES } from './maintenanceForm.ts';
import { ScheduleForm } from './ScheduleForm.tsx';
import { reasonOf, useAlerts } from './useAlerts.tsx';

const PATH = '/secured/admin/maintenance-windows';
const ACTION_SHOWN_MS = 4000;
const CLEARED_SHOWN_MS = 6000;

const STATES = {
  scheduled: 'statusScheduled',
  active: 'statusActive',
  completed: 'statusCompleted',
  cancelled: 'statusCancelled',
} as const;

/** Announces planned restarts, and takes the announcements back. */
const MaintenanceWindowsPanel = () => {
  const { t, locale } = useLocale();
  const alerts = useAlerts();
  const { clear, fail, succeed } = alerts;
  const [windows, setWindows] = useState<MaintenanceWindow[] | null>(null);
  const [loading, setLoading] = useState(true);
  const [average, setAverage] = useState(USUAL_MINUTES);
  const [ask, dialog] = useConfirm();

  const load = useCallback(async () => {
    setLoading(true);
    try {
      const [list, eta] = await Promise.all([
        apiClient.get<{ windows?: MaintenanceWindow[] }>(PATH),
        apiClient.get<{ etaMinutes?: unknown }>(`${PATH}/eta-average`),
      ]);
      setWindows(list.data.windows ?? []);
      setAverage(Number.isInteger(eta.data.etaMinutes) ? Number(eta.data.etaMinutes) : USUAL_MINUTES);
    } catch (error) {
      fail(reasonOf(error, errorMessage(error)));
      setWindows([]);
    }
    setLoading(false);
  }, [fail]);
  useEffect(() => void load(), [load]);

  const act = async <Body,>(
    call: () => Promise<Reply<Body>>,
    done: (body: Body) => string = () => t('adminDashboard.maintenanceWindows.actionSuccess'),
    shownMs = ACTION_SHOWN_MS,
  ) => {
    clear();
    try {
      const { data } = await call();
      succeed(done(data), shownMs);
      await load();
    } catch (error) {
      fail(reasonOf(error, t('adminDashboard.maintenanceWindows.actionError')));
    }
  };

  const forceClear = () =>
    act(
      () => apiClient.post<{ cancelled?: number }>(`${PATH}/force-clear`),
      ({ cancelled = 0 }) =>
        t('adminDashboard.maintenanceWindows.forceClearSuccess').replace('{n}', String(cancelled)),
      CLEARED_SHOWN_MS,
    );

  if (!windows) return <Loader />;
  return (
    <>
      <PageHeader
        title={t('adminDashboard.maintenanceWindows.title')}
        lead={t('adminDashboard.maintenanceWindows.description')}
      />
      {alerts.alerts}
      <Box
        sx={{
          display: 'grid',
          gridTemplateColumns: 'repeat(auto-fit, minmax(min(340px, 100%), 1fr))',
          alignItems: 'start',
          gap: 2,
        }}
      >
        <ScheduleForm average={average} alerts={alerts} onScheduled={load} />
        <Box sx={{ display: 'grid', gap: 2 }}>
          <SettingsSection title={t('adminDashboard.maintenanceWindows.recentTitle')}>
            {loading ? (
              <Loader />
            ) : (
              windows.map(({ id, scheduledStartAt, etaMinutes, message, status }) => (
                <Box
                  key={id}
                  sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, py: 1.5 }}
                >
                  <Box sx={{ flex: '1 1 200px', minWidth: 0, overflowWrap: 'anywhere' }}>
                    {new Date(scheduledStartAt).toLocaleString(locale)} · ~{etaMinutes} min
                    {message && <Box sx={{ color: 'text.secondary' }}>{message}</Box>}
                  </Box>
                  <Chip
                    size="small"
                    label={STATES[status] ? t(`adminDashboard.maintenanceWindows.${STATES[status]}`) : status}
                  />
                  {status === 'scheduled' && (
                    <AppButton
                      className="main-btn-secondary"
                      onClick={() => void act(() => apiClient.post(`${PATH}/${id}/complete`))}
                    >
                      {t('adminDashboard.maintenanceWindows.markCompleted')}
                    </AppButton>
                  )}
                  <AppButton
                    className="main-btn-secondary"
                    onClick={() =>
                      ask({
                        title: t('adminDashboard.maintenanceWindows.confirmDelete'),
                        run: () => act(() => apiClient.deleteMethod(`${PATH}/${id}`)),
                      })
                    }
                  >
                    {t('adminDashboard.maintenanceWindows.delete')}
                  </AppButton>
                </Box>
              ))
            )}
            {!loading && windows.length === 0 && (
              <Box sx={{ py: 1.5, color: 'text.secondary' }}>
                {t('adminDashboard.maintenanceWindows.empty')}
              </Box>
            )}
          </SettingsSection>
          <SettingsSection
            dangerous
            title={t('adminDashboard.maintenanceWindows.dangerZoneTitle')}
            lead={t('adminDashboard.maintenanceWindows.dangerZoneDesc')}
          >
            <Box sx={{ py: 1.5 }}>
              <AppButton
                className="main-btn-error"
                onClick={() =>
                  ask({
                    title: t('adminDashboard.maintenanceWindows.confirmForceClear'),
                    run: forceClear,
                  })
                }
              >
                {t('adminDashboard.maintenanceWindows.forceClear')}
              </AppButton>
            </Box>
          </SettingsSection>
        </Box>
      </Box>
      {dialog}
    </>
  );
};

export default MaintenanceWindowsPanel;
