import { useEffect, useRef, useState } from 'react';
import { realExpansions, statisticsOf } from '#renderer/dashboard/data/statisticsReducer.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { readFirstExpansionBaseline } from '#renderer/dashboard/expansion/health/activationFlags.ts';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { readStored, removeStored } from '#renderer/foundation/storedValue.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';

/** Earlier versions kept it on the computer. */
const LOCAL_DISMISSAL_KEY = 'firstExpansionHintDismissed';
const PREVIEW_KEY = 'previewFirstExpansionBanner';

/** Whether the hint about a first real expansion is still needed; the first one ends it for good. */
export const useFirstExpansionHint = (hasPlace: boolean) => {
  const dispatch = useAppDispatch();
  const user = useDashboard((state) => state.usersReducer.user);
  const expansions = useDashboard((state) =>
    realExpansions(statisticsOf(state.statisticsReducer, state.usersReducer.user?.id)),
  );
  const { id, resourcesTutorial, firstExpansionHintDismissed } = user ?? {};
  const [dismissedBy, setDismissedBy] = useState<typeof id>();
  const ended = useRef<typeof id>(undefined);

  const isDismissed = firstExpansionHintDismissed === true || (id !== undefined && dismissedBy === id);
  const isEligible = resourcesTutorial === true && !isDismissed;
  const hasExpanded = expansions > readFirstExpansionBaseline();

  const dismiss = () => {
    if (!id || isDismissed) return;
    setDismissedBy(id);
    void dispatch(updateUserProperty(id, { firstExpansionHintDismissed: true }));
  };
  const dismissNow = useRef(dismiss);
  dismissNow.current = dismiss;

  useEffect(() => {
    if (!id || readStored(LOCAL_DISMISSAL_KEY) == null) return;
    if (readStored(LOCAL_DISMISSAL_KEY) === 'true') dismissNow.current();
    removeStored(LOCAL_DISMISSAL_KEY);
  }, [id]);

  useEffect(() => {
    if (!hasPlace || !isEligible || !hasExpanded || ended.current === id) return;
    ended.current = id;
    track('first_expansion_auto_dismissed');
    dismissNow.current();
  }, [hasPlace, isEligible, hasExpanded, id]);

  const isPreviewed = readStored(PREVIEW_KEY) === 'true';
  return { isWanted: hasPlace && !isDismissed && (isPreviewed || (isEligible && !hasExpanded)), dismiss };
};
