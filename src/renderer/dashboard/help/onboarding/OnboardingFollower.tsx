import { useEffect } from 'react';
import { onboardingGuideStore, useOnboardingGuide } from '#renderer/dashboard/data/guideStore.ts';
import { realExpansions, statisticsOf } from '#renderer/dashboard/data/statisticsReducer.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import {
  confirmActivation,
  readFirstExpansionBaseline,
  statsConfirmActivation,
} from '#renderer/dashboard/expansion/health/activationFlags.ts';
import { listen } from '#renderer/foundation/bridge.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { normalizeActivationMode } from '#shared/activationModes.ts';

/** The service may have been away for a moment. */
const RETRY_MS = 60_000;

/** Keeps the guide in step, whatever screen is open: the expansion that it waits for comes while none is looked at. */
export const OnboardingFollower = () => {
  const user = useDashboard((state) => state.usersReducer.user);
  const statistics = useDashboard((state) => statisticsOf(state.statisticsReducer, user?.id));
  const { id, resourcesTutorial: tutorialDone, triggersState } = user ?? {};
  const { unavailable, data } = useOnboardingGuide(id);

  // The tutorial comes first: until it is over, there is nothing to go on with.
  const guidedId = tutorialDone === true ? id : undefined;
  useEffect(() => {
    void onboardingGuideStore.loadGuide(guidedId);
  }, [guidedId]);

  useEffect(() => {
    if (!unavailable) return;
    const timer = setInterval(() => void onboardingGuideStore.loadGuide(guidedId), RETRY_MS);
    return () => clearInterval(timer);
  }, [unavailable, guidedId]);

  // Whoever has gone on with it on another computer, or closed it there, doesn't find it here as it was.
  const isOpen = data?.eligible === true;
  useEffect(() => {
    if (!isOpen) return;
    let readAt = Date.now();
    const refresh = () => {
      if (Date.now() - readAt < RETRY_MS) return;
      readAt = Date.now();
      void onboardingGuideStore.loadGuide(guidedId);
    };
    window.addEventListener('focus', refresh);
    return () => window.removeEventListener('focus', refresh);
  }, [isOpen, guidedId]);

  useEffect(
    () => listen('GuideExpandedEvent', (event) => void onboardingGuideStore.recordGuideExpansion(id, event)),
    [id],
  );

  useEffect(() => {
    const resourcesSuccess = realExpansions(statistics);
    const baseline = readFirstExpansionBaseline();
    if (!statsConfirmActivation({ tutorialDone, resourcesSuccess, baseline })) return;
    const mode = normalizeActivationMode(triggersState?.activationMode);
    confirmActivation(track, { mode, via: 'statistics' });
  }, [statistics, tutorialDone, triggersState?.activationMode]);

  return null;
};
