/** What stands around the screens, each in its folder. What comes new needs a line here. */
import { type ComponentType, lazy } from 'react';
import { AskForConsent } from '../account/consent/AskForConsent.tsx';
import { OffReminder } from '../expansion/off-reminder/OffReminder.tsx';
import { OnboardingFollower } from '../help/onboarding/OnboardingFollower.tsx';
import { ReviewPromptCard } from '../help/onboarding/ReviewPromptCard.tsx';
import { TutorialModal } from '../help/tutorial/TutorialModal.tsx';
import { KeptSnippets } from '../library/kept/KeptSnippets.tsx';
import { SuggestionMessages } from '../library/list/SuggestionMessages.tsx';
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

interface Around {
  /** Above the screens, for what concerns them all; each a `NoticeStrip`. */
  strips: ComponentType[];
  /**
   * In front of the screens, or nowhere to be seen. They are there whatever screen is open, and with the window
   * hidden: what must not miss a message listens here. Those that open by themselves take turns (`useDialogTurn`).
   */
  dialogs: ComponentType[];
}

export const around: Around = {
  strips: [MaintenanceBanner, UpdateBanner, EmailConfirmBanner, KeptSnippets],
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
