/** What stands around the screens, each in its folder. What comes new needs a line here. */
import { type ComponentType, lazy } from 'react';
import { AskForConsent } from '#renderer/dashboard/consent/AskForConsent.tsx';
import { KeptSnippets } from '#renderer/dashboard/kept/KeptSnippets.tsx';
import { PhraseOffers } from '#renderer/dashboard/library/PhraseOffers.tsx';
import { MaintenanceBanner } from '#renderer/dashboard/maintenance/MaintenanceBanner.tsx';
import { OffReminder } from '#renderer/dashboard/off-reminder/OffReminder.tsx';
import { AiTypingIntroCard } from '#renderer/dashboard/onboarding/AiTypingIntroCard.tsx';
import { DiscoverFeaturesCard } from '#renderer/dashboard/onboarding/DiscoverFeaturesCard.tsx';
import { OnboardingFollower } from '#renderer/dashboard/onboarding/OnboardingFollower.tsx';
import { OnboardingGuideCard } from '#renderer/dashboard/onboarding/OnboardingGuideCard.tsx';
import { ReviewPromptCard } from '#renderer/dashboard/onboarding/ReviewPromptCard.tsx';
import { LinuxInputBanner } from '#renderer/dashboard/permissions/LinuxInputBanner.tsx';
import { MacA11yNotice } from '#renderer/dashboard/permissions/MacA11yBanner.tsx';
import type { ResourcePrefill } from '#renderer/dashboard/snippet-form/snippetFormData.ts';
import { AppTour } from '#renderer/dashboard/tour/AppTour.tsx';
import { SuggestionMessages } from '#renderer/dashboard/triggers/SuggestionMessages.tsx';
import { TutorialModal } from '#renderer/dashboard/tutorial/TutorialModal.tsx';
import { UpdateBanner } from '#renderer/dashboard/update/UpdateNotices.tsx';
import { EmailConfirmBanner } from './EmailConfirmBanner.tsx';
import { TokenExpiryBar } from './TokenExpiryBar.tsx';

const ElevatedTarget = lazy(() =>
  import('#renderer/dashboard/notices/ElevatedTarget.tsx').then((module) => ({
    default: module.ElevatedTarget,
  })),
);

export interface CardProps {
  /** Opens the form for a new snippet, and shows it in the list afterwards. */
  onCreate(prefill?: ResourcePrefill): void;
}

interface Around {
  /** Above the screens, for what concerns them all; each a `NoticeStrip`. */
  strips: ComponentType[];
  /** Above the user's snippets, one at a time (`useCardTurn`). */
  cards: ComponentType<CardProps>[];
  /**
   * In front of the screens, or nowhere to be seen. They are there whatever screen is open, and with the window
   * hidden: what must not miss a message listens here. Those that open by themselves take turns (`useDialogTurn`).
   */
  dialogs: ComponentType[];
}

export const around: Around = {
  strips: [MaintenanceBanner, UpdateBanner, EmailConfirmBanner, KeptSnippets],
  cards: [
    LinuxInputBanner,
    MacA11yNotice,
    OnboardingGuideCard,
    DiscoverFeaturesCard,
    AiTypingIntroCard,
    PhraseOffers,
  ],
  dialogs: [
    AskForConsent,
    TutorialModal,
    ElevatedTarget,
    OffReminder,
    TokenExpiryBar,
    SuggestionMessages,
    OnboardingFollower,
    AppTour,
    ReviewPromptCard,
  ],
};
