/** What each user of this computer has seen, done or put off of the dashboard's invitations. */
import type { UserAccount } from '#renderer/foundation/account.ts';
import { keyOfUser, readStored, writeStored } from '#renderer/foundation/storedValue.ts';
import type { Id } from '#shared/records.ts';

type User = Id | null | undefined;

export const DISCOVER_DISMISSED_KEY = 'discoverFeaturesDismissed';
export const DISCOVER_DEFERRED_KEY = 'zqDiscoverDeferred';
export const AI_TYPING_INTRO_DEFER_KEY = 'zqWhatsNewDeferOnce';
export const APP_TOUR_DONE_KEY = 'zqAppTourDone';
export const APP_TOUR_DEFER_KEY = 'zqAppTourDeferOnce';

export const WHATS_NEW_VERSION = '1.4.0';

export const isDiscoverDismissed = (): boolean => readStored(DISCOVER_DISMISSED_KEY) === 'true';
/** Puts the card away for every user of this computer. */
export const dismissDiscover = (): void => void writeStored(DISCOVER_DISMISSED_KEY, 'true');

/** Puts the card away until the program is started again. */
export const deferDiscoverThisRun = (storage: Storage = sessionStorage): void =>
  void writeStored(DISCOVER_DEFERRED_KEY, '1', storage);
export const discoverDeferredThisRun = (storage: Storage = sessionStorage): boolean =>
  readStored(DISCOVER_DEFERRED_KEY, storage) === '1';

export const aiTypingIntroSeenKey = (userId: User, version = WHATS_NEW_VERSION): string =>
  `zqWhatsNewSeen:${userId}:${version}`;
export const hasSeenAiTypingIntro = (userId: User, version = WHATS_NEW_VERSION): boolean => {
  const seen = readStored(aiTypingIntroSeenKey(userId, version));
  return seen === undefined || seen === '1';
};
export const markAiTypingIntroSeen = (userId: User, version = WHATS_NEW_VERSION): void => {
  if (userId) writeStored(aiTypingIntroSeenKey(userId, version), '1');
};

/** Whoever has come that far in the tutorial knows what the introduction would say. */
export const hasReachedAiTypingStep = (index: number, current: number, furthest: number): boolean =>
  index >= 0 && (current >= index || furthest > index);

export const aiTypingIntroDeferKey = (userId: User): string => keyOfUser(AI_TYPING_INTRO_DEFER_KEY, userId);
export const deferAiTypingIntroThisSession = (userId: User): void =>
  void writeStored(aiTypingIntroDeferKey(userId), '1', sessionStorage);
export const isAiTypingIntroDeferredThisSession = (userId: User): boolean =>
  readStored(aiTypingIntroDeferKey(userId), sessionStorage) === '1';

export const appTourDoneKey = (userId: User): string => keyOfUser(APP_TOUR_DONE_KEY, userId);
export const markAppTourDone = (userId: User): void => void writeStored(appTourDoneKey(userId), '1');
export const isAppTourDone = (userId: User): boolean => readStored(appTourDoneKey(userId)) === '1';

export const appTourDeferKey = (userId: User): string => keyOfUser(APP_TOUR_DEFER_KEY, userId);
export const deferAppTourThisSession = (userId: User): void =>
  void writeStored(appTourDeferKey(userId), '1', sessionStorage);
export const isAppTourDeferredThisSession = (userId: User): boolean =>
  readStored(appTourDeferKey(userId), sessionStorage) === '1';
/** It comes by itself as soon as nothing else is open. */
export const isAppTourDue = (user: UserAccount | undefined): boolean =>
  Boolean(user?.id) &&
  user?.resourcesTutorial === true &&
  user.tutorialDone !== true &&
  !isAppTourDone(user.id) &&
  !isAppTourDeferredThisSession(user.id);
