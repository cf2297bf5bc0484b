import { useState } from 'react';
import { useNavigate } from 'react-router';
import {
  type GuideAction,
  onboardingGuideStore as guide,
  isSameId,
} from '#renderer/dashboard/data/guideStore.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { Id } from '#shared/records.ts';
import { deferAiTypingIntroThisSession, deferDiscoverThisRun, dismissDiscover } from './cardFlags.ts';

const CREATE = '/manage-resources?action=create-snippet';

/** What the card's buttons do. */
export const useGuideActions = (userId: Id | undefined) => {
  const navigate = useNavigate();
  const dispatch = useAppDispatch();
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);

  /** Answers the service's record; nothing when it wasn't saved, or somebody else has signed in meanwhile. */
  const save = async (action: GuideAction) => {
    if (busy) return null;
    setBusy(true);
    setFailed(false);
    const saved = await guide.updateGuide(userId, action);
    if (!isSameId(guide.readGuideSnapshot().userId, userId)) return null;
    setBusy(false);
    setFailed(!saved);
    return saved;
  };

  const openForm = (guided: boolean) => void navigate(CREATE, { state: { onboardingGuide: guided } });

  return {
    busy,
    failed,

    async begin(action: 'start' | 'restart') {
      if (!(await save(action))) return;
      track(`onboarding_guide_${action}ed`, { source: 'card' });
      openForm(true);
    },

    async dismiss() {
      const step = guide.readGuideSnapshot().data?.progress?.step ?? 'offer';
      if (await save('dismiss')) track('onboarding_guide_dismissed', { step });
    },

    finish(via: 'tour' | 'done' | 'close') {
      if (via === 'tour') dismissDiscover();
      else deferDiscoverThisRun();
      // One card is enough for today.
      deferAiTypingIntroThisSession(userId);
      guide.clearGuideCompletion();
      track('onboarding_guide_done_closed', { via });
      if (via === 'tour') dispatch(appActions.openFeatureTour());
    },

    /** Somebody who reads about it in the help wants to begin, however far they have come. */
    async beginFromHelp() {
      const record = await guide.loadGuide(userId);
      if (!isSameId(guide.readGuideSnapshot().userId, userId)) return;
      const { progress, resourceMissing } = record ?? {};
      const action = !progress || (progress.step === 'create' && !resourceMissing) ? 'start' : 'restart';
      const saved = record && (await guide.updateGuide(userId, action));
      if (saved) track(`onboarding_guide_${action}ed`, { source: 'help' });
      openForm(Boolean(saved));
    },
  };
};
