/** The end of the tutorial: done or skipped, it leaves the program as the user wants it. */
import type { NavigateFunction } from 'react-router';
import { onboardingGuideStore } from '#renderer/dashboard/data/guideStore.ts';
import { getStatisticsData } from '#renderer/dashboard/data/statisticsActions.ts';
import { realExpansions } from '#renderer/dashboard/data/statisticsReducer.ts';
import { FIRST_EXPANSION_BASELINE_KEY } from '#renderer/dashboard/expansion/health/activationFlags.ts';
import { saveTriggerSettings } from '#renderer/dashboard/expansion/switch/triggerSettings.ts';
import {
  deferAiTypingIntroThisSession,
  deferAppTourThisSession,
  hasReachedAiTypingStep,
  markAiTypingIntroSeen,
} from '#renderer/dashboard/help/onboarding/cardFlags.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { actionTypes } from '#renderer/foundation/actionTypes.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { writeStored } from '#renderer/foundation/storedValue.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { isAsYouTypeBasedActivation } from '#shared/activationModes.ts';
import type { Id, TriggersState } from '#shared/records.ts';
import type { TutorialFlowStep } from '#shared/tutorial/tracks.ts';

interface Parts {
  store: WindowStore;
  navigate: NavigateFunction;
  steps(): readonly TutorialFlowStep[];
  close(): void;
}

export const createEnding = ({ store, navigate, steps, close }: Parts) => {
  let isEnding = false;

  const account = (): UserAccount | undefined => store.getState().usersReducer.user;

  /** The lessons run in the instant style, whatever the account's is. */
  const restoreStyle = (triggers: TriggersState | undefined = account()?.triggersState): void => {
    const userId = account()?.id;
    if (!userId || !isAsYouTypeBasedActivation(triggers?.activationMode)) return;
    if (triggers?.inlineExpansionStyle !== 'delimiter') return;
    void resourceSyncService.applyActivationConfig(userId, {
      mode: 'inline',
      expansionStyle: 'delimiter',
      expandOnPunctuation: triggers.inlineExpandOnPunctuation === true,
    });
  };

  /** A look at the features changes nobody's way of working. */
  const restoreMode = async (before: TriggersState | undefined, userId: Id | undefined) => {
    const now = account()?.triggersState;
    if (!userId || !before || now?.activationMode === before.activationMode) {
      restoreStyle();
      return;
    }
    const activationMode = before.activationMode ?? 'inline';
    await store.dispatch(saveTriggerSettings(userId, { activationMode }));
    await resourceSyncService.applyActivationConfig(userId, {
      mode: activationMode,
      expansionStyle: before.inlineExpansionStyle ?? 'instant',
      expandOnPunctuation: before.inlineExpandOnPunctuation === true,
    });
  };

  const noteBaseline = async (userId: Id) => {
    writeStored(FIRST_EXPANSION_BASELINE_KEY, '0');
    const reply = await store.dispatch(getStatisticsData(userId));
    const counted = reply?.data.data;
    if (counted) writeStored(FIRST_EXPANSION_BASELINE_KEY, String(realExpansions(counted)));
  };

  const noteWhatWasSeen = (userId: Id | undefined, current: number, furthest: number) => {
    const aiTyping = steps().findIndex(({ id }) => id === 'aiTyping');
    if (hasReachedAiTypingStep(aiTyping, current, furthest)) markAiTypingIntroSeen(userId);
    else deferAiTypingIntroThisSession(userId);
    deferAppTourThisSession(userId);
    onboardingGuideStore.expectGuideReload(userId);
  };

  const saveDone = async (userId: Id) => {
    try {
      const reply = await store.dispatch(updateUserProperty(userId, { resourcesTutorial: true }));
      restoreStyle();
      void onboardingGuideStore.loadGuide(userId);
      void resourceSyncService.requestSync(userId);
      return reply ?? null;
    } catch (error) {
      console.error('Failed to persist tutorial completion', error);
      void onboardingGuideStore.loadGuide(userId);
      return null;
    }
  };

  const finish = async ({ finished, to }: { finished: boolean; to: string }) => {
    const { resourcesTutorialStep: step, resourcesTutorialMaxStep: furthest } =
      store.getState().generalReducer;
    const stepId = steps()[step]?.id ?? null;
    const userId = account()?.id;
    if (finished) track('tutorial_completed');
    else track('tutorial_skipped', { last_step: step, step_name: stepId });
    void resourceSyncService.recordTutorialOutcome({
      outcome: finished ? 'finished' : 'skipped',
      step: stepId,
      stepNumber: step + 1,
    });
    if (userId) void noteBaseline(userId);
    noteWhatWasSeen(userId, step, furthest);
    store.dispatch({
      type: actionTypes.UPDATE_USER_PROP_SUCCESS,
      payload: { data: { data: { resourcesTutorial: true } } },
    });
    navigate(to);
    close();
    // Others take a step above the first for a lesson under way.
    void store.dispatch(appActions.closeFeatureTour());
    return userId ? saveDone(userId) : null;
  };

  return {
    /** Answers the stored account; null when it wasn't stored, or an end is under way. */
    async finishTutorial({
      finished = false,
      before,
      to = '/manage-resources',
    }: {
      finished?: boolean;
      before?: TriggersState | undefined;
      to?: string;
    } = {}) {
      if (isEnding) return null;
      isEnding = true;
      try {
        const { featureTourOpen, resourcesTutorialStep: step } = store.getState().generalReducer;
        if (!featureTourOpen) return await finish({ finished, to });
        track('feature_tour_closed', { last_step: step, step_name: steps()[step]?.id });
        close();
        await store.dispatch(appActions.closeFeatureTour());
        await restoreMode(before, account()?.id);
        return null;
      } finally {
        isEnding = false;
      }
    },
  };
};
