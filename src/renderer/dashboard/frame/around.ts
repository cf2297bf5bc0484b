/** What stands around the screens, each in its folder. What comes new needs a line here. */
import { type ComponentType, lazy } from 'react';
import { AskForConsent } from '../account/consent/AskForConsent.tsx';
import { OffReminder } from '../expansion/off-reminder/OffReminder.tsx';
import { LinuxInputBanner } from '../expansion/permissions/LinuxInputBanner.tsx';
import { MacA11yNotice } from '../expansion/permissions/MacA11yBanner.tsx';
import { AiTypingIntroCard } from '../help/onboarding/AiTypingIntroCard.tsx';
import { DiscoverFeaturesCard } from '../help/onboarding/DiscoverFeaturesCard.tsx';
import { OnboardingFollower } from '../help/onboarding/OnboardingFollower.tsx';
import { OnboardingGuideCard } from '../help/onboarding/OnboardingGuideCard.tsx';
import { ReviewPromptCard } from '../help/onboarding/ReviewPromptCard.tsx';
import { TutorialModal } from '../help/tutorial/TutorialModal.tsx';
import { KeptSnippets } from '../library/kept/KeptSnippets.tsx';
import { PhraseOffers } from '../library/list/PhraseOffers.tsx';
import { SuggestionMessages } from '../library/list/SuggestionMessages.tsx';
import type { ResourcePrefill } from '../library/snippet-form/snippetFormData.ts';
import { EmailConfirmBanner } from './EmailConfirmBanner.tsx';
import { MaintenanceBanner } from './maintenance/MaintenanceBanner.tsx';
import { TokenExpiryBar } from './TokenExpiryBar.tsx';
import { AppTour } from './tour/AppTour.tsx';
import { UpdateBanner } from './update/UpdateNotices.tsx';

const ElevatedTarget = lazy(() =>
  import('../expansion/notices/ElevatedTarget.tsx').then((module) => ({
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
