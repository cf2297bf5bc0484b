import { onboardingGuideStore, useOnboardingGuide } from '#renderer/dashboard/data/guideStore.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useShownCard } from '#renderer/ui/turns.ts';

/** Whether the card above the snippets has the button that creates the next one. */
export const useGuideOffersSnippet = (): boolean => {
  const userId = useShared((state) => state.usersReducer.user?.id);
  const isMissing = useOnboardingGuide(userId).data?.resourceMissing === true;
  return useShownCard() === 'guide' && (isMissing || onboardingGuideStore.guideAwaitsSnippet(userId));
};
