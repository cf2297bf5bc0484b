import ExploreOutlined from '@mui/icons-material/ExploreOutlined';
import { useEffect, useRef, useState } from 'react';
import { type OnboardingGuideSnapshot, useOnboardingGuide } from '#renderer/dashboard/data/guideStore.ts';
import { getStatisticsData } from '#renderer/dashboard/data/statisticsActions.ts';
import { realExpansions, statisticsOf } from '#renderer/dashboard/data/statisticsReducer.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { readFirstExpansionBaseline } from '#renderer/dashboard/expansion/health/activationFlags.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useCardTurn } from '#renderer/ui/turns.ts';
import { CardFrame } from './CardFrame.tsx';
import { discoverDeferredThisRun, dismissDiscover, isAppTourDue, isDiscoverDismissed } from './cardFlags.ts';

const hasAttention = ({ data, justCompleted, awaiting, unavailable, answered }: OnboardingGuideSnapshot) =>
  data?.eligible === true || justCompleted || awaiting || (!unavailable && !answered);

/** For whoever has seen a snippet expand: there is more. */
export const DiscoverFeaturesCard = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useDashboard((state) => state.usersReducer.user);
  const statistics = useDashboard((state) => statisticsOf(state.statisticsReducer, user?.id));
  const guide = useOnboardingGuide(user?.id);
  const [dismissed, setDismissed] = useState(isDiscoverDismissed);
  const asked = useRef<unknown>(undefined);

  const id = user?.id;
  const isCounted = Boolean(statistics);
  useEffect(() => {
    if (!id || isCounted || dismissed || asked.current === id) return;
    asked.current = id;
    void dispatch(getStatisticsData(id));
  }, [id, isCounted, dismissed, dispatch]);

  const expansions = realExpansions(statistics);
  const hintHasPlace =
    user?.resourcesTutorial === true &&
    user.firstExpansionHintDismissed !== true &&
    expansions <= readFirstExpansionBaseline();
  const isWanted =
    Boolean(id) &&
    !dismissed &&
    expansions > 0 &&
    !isDiscoverDismissed() &&
    !discoverDeferredThisRun() &&
    !isAppTourDue(user) &&
    !hasAttention(guide) &&
    !hintHasPlace;
  if (!useCardTurn('discover', isWanted)) return null;

  const close = () => {
    dismissDiscover();
    setDismissed(true);
  };
  return (
    <CardFrame
      icon={<ExploreOutlined sx={{ color: 'primary.main' }} />}
      title={t('dashboard.discoverFeatures.title')}
      closeLabel={t('dashboard.discoverFeatures.dismiss')}
      onClose={close}
      actions={
        <AppButton
          className="main-btn-primary"
          onClick={() => {
            close();
            dispatch(appActions.openFeatureTour());
          }}
        >
          {t('dashboard.discoverFeatures.cta')}
        </AppButton>
      }
    >
      {t('dashboard.discoverFeatures.subtitle')}
    </CardFrame>
  );
};
