/** What pages say to each other by way of the main process. */
import type { SendHandlers } from '#main/handlers.ts';
import { broadcast, notify } from '#main/pages.ts';
import { completeCredits, withCredits } from '#main/shell/creditsOf.ts';
import { heldProfile, holdProfile, isSignedIn } from '#main/shell/heldProfile.ts';

export const relaySends = {
  relayCreditsState(part) {
    const credits = completeCredits(part);
    const profile = heldProfile();
    // A late balance must not make a signed-out user look signed in.
    if (profile && isSignedIn()) holdProfile(withCredits(profile, credits));
    broadcast('CreditsState', credits);
  },
  relayCreditsRefresh: () => broadcast('relayCreditsRefresh'),
  requestDashboardCredits: () => notify('MainWindow', 'requestDashboardCredits'),
  relayAnalyticsUpdated: (details) => broadcast('relayAnalyticsUpdated', details),
  AudioVizModeNotice: (mode) => notify('WhisperOverlayWindow', 'AudioVizModeNotice', mode),
} satisfies Partial<SendHandlers>;
