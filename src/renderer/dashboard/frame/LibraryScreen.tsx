/** "My Snippets", with the cards that other rooms put above it. What comes new needs a line here. */
import type { ComponentType } from 'react';
import { LinuxInputBanner } from '../expansion/permissions/LinuxInputBanner.tsx';
import { MacA11yNotice } from '../expansion/permissions/MacA11yBanner.tsx';
import { AiTypingIntroCard } from '../help/onboarding/AiTypingIntroCard.tsx';
import { DiscoverFeaturesCard } from '../help/onboarding/DiscoverFeaturesCard.tsx';
import { OnboardingGuideCard } from '../help/onboarding/OnboardingGuideCard.tsx';
import ManageResourcesPage from '../library/list/ManageResourcesPage.tsx';
import { PhraseOffers } from '../library/list/PhraseOffers.tsx';
import type { CardProps } from '../library/snippet-form/snippetFormData.ts';

/** One at a time (`useCardTurn`). */
const CARDS: ComponentType<CardProps>[] = [
  LinuxInputBanner,
  MacA11yNotice,
  OnboardingGuideCard,
  DiscoverFeaturesCard,
  AiTypingIntroCard,
  PhraseOffers,
];

const LibraryScreen = () => <ManageResourcesPage cards={CARDS} />;

export default LibraryScreen;
