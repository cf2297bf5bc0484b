import EngineeringOutlined from '@mui/icons-material/EngineeringOutlined';
import { useEffect, useState } from 'react';
import {
  clearMaintenanceWindow,
  dismissMaintenanceWindow,
  fetchCurrentMaintenanceWindow,
  setMaintenanceWindow,
  undismissMaintenanceWindow,
} from '#renderer/dashboard/data/maintenanceActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { NoticeStrip } from '#renderer/ui/NoticeStrip.tsx';
import { usePriorRenderValue } from '#renderer/ui/usePriorRenderValue.ts';
import type { Id } from '#shared/records.ts';
import { countdownTo, phaseOf } from './maintenancePhase.ts';

const BACK_ONLINE_MS = 5000;
const POLL_MS = 30_000;
const MINUTE_MS = 60_000;

/** When the last window went away, for as long as that is worth a word. */
const useBackOnline = (id: Id | undefined) => {
  const [since, setSince] = useState<number | null>(null);
  const before = usePriorRenderValue(id);
  useEffect(() => {
    if (id || !before) return undefined;
    setSince(Date.now());
    return undefined;
  }, [id, before]);
  useEffect(() => {
    if (since === null) return undefined;
    const timer = setTimeout(() => setSince(null), BACK_ONLINE_MS);
    return () => clearTimeout(timer);
  }, [since]);
  return since;
};

/** Tells of the server's maintenance: before, meanwhile, and when it is over. */
export const MaintenanceBanner = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const { window, dismissedId } = useDashboard((state) => state.maintenanceReducer);
  const backOnline = useBackOnline(window?.id);
  const [now, setNow] = useState(Date.now);
  const isShown = Boolean(window) || backOnline !== null;
  const phase = phaseOf(window, backOnline, now);
  const phaseBefore = usePriorRenderValue(phase);

  useEffect(() => {
    // What runs already was announced before this window was open.
    void dispatch(fetchCurrentMaintenanceWindow()).then((current) => {
      if (current) dispatch(setMaintenanceWindow(current));
    });
  }, [dispatch]);

  useEffect(() => {
    if (!isShown) return undefined;
    setNow(Date.now());
    document.body.classList.add('has-maintenance-banner');
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => {
      clearInterval(timer);
      document.body.classList.remove('has-maintenance-banner');
    };
  }, [isShown]);

  useEffect(() => {
    if (phase === 'safety-clear') dispatch(clearMaintenanceWindow());
    if (phase === 'active' && phaseBefore === 'scheduled') dispatch(undismissMaintenanceWindow());
  }, [phase, phaseBefore, dispatch]);

  useEffect(() => {
    if (phase !== 'active') return undefined;
    const timer = setInterval(() => void dispatch(fetchCurrentMaintenanceWindow()), POLL_MS);
    return () => clearInterval(timer);
  }, [phase, dispatch]);

  if (!phase || phase === 'safety-clear') return null;
  if (phase !== 'recovered' && window?.id === dismissedId) return null;
  const text = (at: number) =>
    t(
      `maintenance.banner.${phase}`,
      window ? { countdown: countdownTo(window.scheduledStartAt, at), eta: window.etaMinutes } : {},
    );
  const id = phase === 'recovered' ? undefined : window?.id;
  return (
    <NoticeStrip
      className={`maintenance-banner maintenance-banner--${phase}`}
      icon={<EngineeringOutlined />}
      title={text(now)}
      {...(phase === 'scheduled' && { spoken: text(Math.floor(now / MINUTE_MS) * MINUTE_MS) })}
      {...(id && {
        close: {
          label: t('maintenance.banner.dismissAria'),
          onClick: () => dispatch(dismissMaintenanceWindow(id)),
        },
      })}
    >
      {phase !== 'recovered' && window?.message}
    </NoticeStrip>
  );
};
