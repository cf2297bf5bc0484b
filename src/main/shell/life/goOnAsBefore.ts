import type { AllHandlers } from '#main/handlers.ts';
import type { SessionProfile, SuggestFlags, WatcherToggle } from '#shared/records.ts';

interface DashboardWords {
  profile(profile: SessionProfile): void;
  suggestions(flags: SuggestFlags): void;
  toggle(toggle: WatcherToggle): void;
}

/** The windows that hotkeys open are made while nobody waits for them. */
const WINDOWS_AFTER_MS = 1000;

/** Says what the dashboard said in the last run; it may have to wait for its server. */
export const goOnAsBefore = (
  goOn: (dashboard: DashboardWords) => boolean,
  { requests, sends }: AllHandlers,
): void => {
  const sender = { window: 'MainWindow' } as const;
  const wasOn = goOn({
    profile: (profile) => void requests.syncSessionProfile(profile, sender),
    suggestions: (flags) => void requests.applySuggestConfig(flags, sender),
    toggle: (toggle) => sends.applyWatchToggle(toggle, sender),
  });
  if (wasOn) setTimeout(() => void requests.requestSecondaryWindowsInit(undefined, sender), WINDOWS_AFTER_MS);
};
