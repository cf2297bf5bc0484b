/**
 * Whatever needs only this computer works from the start on, also when the server is away: the program goes on as the
 * dashboard left it in the last run, for the account whose snippets lie here. The dashboard's first word then counts.
 */
import type { Area } from '#main/area.ts';
import { logger } from '#main/log.ts';
import { configOfTriggers } from '#main/matcher/configOfTriggers.ts';
import type { InlineMatcherConfig } from '#main/matcher/matcherState.ts';
import { setSnippetTandrivelProfileCache } from '#main/output/placeholders.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import type { Id, SessionProfile, SuggestFlags, WatcherToggle } from '#shared/records.ts';
import { timerBag } from '#shared/timerBag.ts';

const log = logger('rearm');

const KEY = 'lastArming';
/** Switch, account and suggestions come one after the other. */
const SAVE_AFTER_MS = 1000;

/** No balances, which would be old, and nothing secret. */
const KEPT_FIELDS = [
  'id',
  'email',
  'fullName',
  'language',
  'theme',
  'appSettings',
  'triggersState',
  'aiCommands',
  'aiEnhanceHotkey',
] as const;

interface LastArming {
  userId: string;
  toggle: WatcherToggle;
  profile: SessionProfile;
  suggestions: SuggestFlags;
  /** The user has switched expansion off since. The tray can switch it on before the dashboard has its account. */
  off?: boolean;
}

/** What the dashboard would say. */
interface DashboardWords {
  profile(profile: SessionProfile): void;
  suggestions(flags: SuggestFlags): void;
  toggle(toggle: WatcherToggle): void;
}

interface RearmNeeds {
  settings: SettingsStore;
  userDataFolder: string;
  cache: { getCurrentUserId(): Id | null; init(folder: string, userId: Id): void; hasAny(): boolean };
  profile(): SessionProfile | undefined;
  suggestionFlags(): SuggestFlags;
  setMatcherConfig(config: InlineMatcherConfig): void;
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** The file may have been written by hand. */
const isArming = (value: unknown): value is LastArming => {
  const { userId, toggle, profile, suggestions } = (value ?? {}) as Partial<LastArming>;
  return (
    typeof userId === 'string' &&
    /^[A-Za-z0-9_-]+$/.test(userId) &&
    toggle?.state === true &&
    isRecord(profile) &&
    String(profile.id) === userId &&
    isRecord(suggestions)
  );
};

export const joinRearm = (needs: RearmNeeds) => {
  const { settings, userDataFolder, cache, profile, suggestionFlags, setMatcherConfig } = needs;
  const timers = timerBag();
  let toggle: WatcherToggle | null = null;
  let off = false;
  let last: LastArming | null = null;

  const forget = () => {
    toggle = null;
    timers.stopAll();
    if (settings.get(KEY)) settings.set(KEY, null);
  };

  const save = () => {
    timers.stop('save');
    const current = profile();
    if (!toggle || current?.id === undefined) return;
    const arming: LastArming = {
      userId: String(current.id),
      toggle,
      profile: Object.fromEntries(
        KEPT_FIELDS.filter((field) => current[field] !== undefined).map((field) => [field, current[field]]),
      ),
      suggestions: suggestionFlags(),
      ...(off && { off }),
    };
    if (JSON.stringify(arming) !== JSON.stringify(settings.get(KEY))) settings.set(KEY, arming);
  };
  const saveSoon = () => timers.after('save', SAVE_AFTER_MS, save);

  const armTriggers = ({ userId, toggle: switched, profile: account }: LastArming) => {
    try {
      cache.init(userDataFolder, userId);
      const config = configOfTriggers(switched.triggersState);
      if (!cache.hasAny() || !config.enabled) return;
      setSnippetTandrivelProfileCache(account);
      setMatcherConfig(config);
      log.info('armed as in the last run');
    } catch (error) {
      log.error('not armed before the dashboard:', error);
    }
  };

  /** Does what the dashboard said last. Answers whether there was something to go on with. */
  const goOn = (dashboard: DashboardWords): boolean => {
    if (!last) return false;
    if (last.off) {
      dashboard.toggle({ state: false });
      return false;
    }
    const { profile: account, suggestions, toggle: switched } = last;
    last = null;
    dashboard.profile(account);
    dashboard.suggestions(suggestions);
    dashboard.toggle(switched);
    return true;
  };

  return {
    /** Typed triggers first. The program starts with this, so whatever fails here must not end it. */
    arm() {
      const stored = settings.get(KEY);
      if (!isArming(stored)) return;
      last = stored;
      if (!stored.off) armTriggers(stored);
    },
    /** Everything else that the dashboard said, once the shell can bind hotkeys. */
    goOn,
    /** From the tray. A dashboard that knows its account does it by itself. */
    turnOn(dashboard: DashboardWords): boolean {
      if (!last?.off || profile()?.id !== undefined) return false;
      last = { ...last, off: false };
      armTriggers(last);
      return goOn(dashboard);
    },
    switched(given) {
      if (given.force) return forget();
      off = !given.state;
      if (given.state) toggle = given;
      saveSoon();
    },
    profileChanged: saveSoon,
    stop: save,
    forget,
  } satisfies Area & Record<string, unknown>;
};
