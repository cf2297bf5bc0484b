/** The dashboard alone tells who is signed in; everything the main process draws from that happens here. */

import { applyTriggersState, expansionSwitches } from '#main/expansionSwitches.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import { logger } from '#main/log.ts';
import { setSnippetTandrivelProfileCache } from '#main/output/placeholders.ts';
import { broadcast, notify } from '#main/pages.ts';
import { runSteps } from '#main/runSteps.ts';
import { creditsOf } from '#main/shell/creditsOf.ts';
import { heldProfile, holdProfile, isSignedIn } from '#main/shell/heldProfile.ts';
import { rebuildAppMenu } from '#main/shell/menus/rebuildAppMenu.ts';
import { refreshTray } from '#main/shell/menus/tray.ts';
import { sendDebugLine } from '#main/shell/telemetry/sendDebugLine.ts';
import { liveWindow } from '#main/shell/windows/windowSlots.ts';
import { setWindowTitles } from '#main/shell/windows/windowTitles.ts';
import { getMenuLocaleHint, setMenuLocaleHint } from '#main/translate.ts';
import type { SessionProfile } from '#shared/records.ts';
import { WINDOW_KINDS } from '#shared/windows.ts';

const log = logger('session');

/** Whose balances the dashboard handed over last, and which. */
let givenCredits = '';

/**
 * The account record keeps the balances of its load, and comes again with each saved setting: only other ones than
 * before are news. Those that have been heard of since stay.
 */
const takeCredits = (profile: SessionProfile, before: SessionProfile | undefined) => {
  const credits = creditsOf(profile);
  const given = JSON.stringify([profile.id, credits]);
  if (given === givenCredits && before?.credits) {
    holdProfile({ ...profile, credits: before.credits });
    return;
  }
  givenCredits = given;
  if (credits) broadcast('CreditsState', credits);
};

/** What shows the main process's own texts all the time; the menu bar is built with each account record. */
const speak = (language: unknown) => {
  setMenuLocaleHint(language);
  runSteps(log, {
    refreshTrayForLocale: refreshTray,
    'localeChanged: window titles': setWindowTitles,
  });
};

const takeProfile = (profile: SessionProfile, tellAreas: (profile: SessionProfile) => void) => {
  const wasSignedIn = isSignedIn();
  const before = heldProfile();
  holdProfile(profile);
  runSteps(log, {
    language: () => profile.language && profile.language !== getMenuLocaleHint() && speak(profile.language),
    'speech sign-in': () =>
      !wasSignedIn && isSignedIn() && notify('WhisperOverlayWindow', 'SpeechSignInNotice'),
    placeholders: () => setSnippetTandrivelProfileCache(profile),
    credits: () => takeCredits(profile, before),
    switches: () => {
      const whisper = profile.appSettings?.whisperEnabled;
      if (whisper !== undefined) expansionSwitches.dictationEnabled = whisper === true;
      if (profile.triggersState) applyTriggersState(profile.triggersState);
    },
    menu: rebuildAppMenu,
    areas: () => tellAreas(profile),
  });
};

/** Hears of each account record once the program has taken it over. */
export const sessionRequests = (profileChanged: (profile: SessionProfile) => void) =>
  ({
    syncSessionProfile(profile, { window }) {
      if (profile && window === 'MainWindow') takeProfile(profile, profileChanged);
      return heldProfile();
    },
    applyActiveTriggers: (state) => applyTriggersState(state),
    relayForceSignOut: (details) => notify('MainWindow', 'relayForceSignOut', details),
  }) satisfies Partial<RequestHandlers>;

/** The popup takes its texts from the page that it belongs to. */
const HEAR_LOCALE = WINDOW_KINDS.filter((kind) => kind !== 'SuggestOverlayWindow');

export const sessionSends = {
  forwardThemeChange(theme) {
    sendDebugLine(
      liveWindow('WhisperOverlayWindow')
        ? `🎨 MAIN: Forwarding themeChanged to WhisperOverlayWindow: ${theme}`
        : '🎨 MAIN: WhisperOverlayWindow not available or destroyed',
    );
    for (const kind of ['WhisperOverlayWindow', 'SuggestOverlayWindow'] as const) {
      notify(kind, 'ThemeNotice', { theme });
    }
  },
  broadcastLocaleChange(language) {
    // The menu asks the account, which hears of the new language only once the service has it.
    if (isSignedIn()) holdProfile({ ...heldProfile(), language });
    speak(language);
    runSteps(log, { 'localeChanged: rebuild menu': rebuildAppMenu });
    for (const kind of HEAR_LOCALE) notify(kind, 'broadcastLocaleChange', language);
  },
  tokenHandOver: (tokens) => notify('MainWindow', 'tokenHandOver', tokens),
} satisfies Partial<SendHandlers>;
