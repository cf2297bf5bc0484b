/**
 * Expansion works from the start on, also when the server is away: the program arms itself as the dashboard did last,
 * for the account whose snippets lie on this computer. The dashboard's first word then counts.
 */
import type { Area } from '#main/area.ts';
import { logger } from '#main/log.ts';
import { configOfTriggers } from '#main/matcher/configOfTriggers.ts';
import type { InlineMatcherConfig } from '#main/matcher/matcherState.ts';
import {
  getSnippetTandrivelProfileCache,
  type SnippetProfile,
  setSnippetTandrivelProfileCache,
} from '#main/output/placeholders.ts';
import type { SettingsStore } from '#main/settingsStore.ts';
import type { Id, SessionProfile } from '#shared/records.ts';

const log = logger('rearm');

const KEY = 'lastArming';

interface LastArming {
  userId: string;
  config: InlineMatcherConfig;
  profile: SnippetProfile;
}

interface RearmNeeds {
  settings: SettingsStore;
  userDataFolder: string;
  cache: { getCurrentUserId(): Id | null; init(folder: string, userId: Id): void; hasAny(): boolean };
  profile(): SessionProfile | undefined;
  setMatcherConfig(config: InlineMatcherConfig): void;
}

/** The file may have been written by hand. */
const isArming = (value: unknown): value is LastArming => {
  const { userId, config, profile } = (value ?? {}) as Partial<LastArming>;
  return (
    typeof userId === 'string' &&
    /^[A-Za-z0-9_-]+$/.test(userId) &&
    typeof config === 'object' &&
    config?.enabled === true &&
    typeof profile === 'object' &&
    profile !== null
  );
};

export const joinRearm = ({ settings, userDataFolder, cache, profile, setMatcherConfig }: RearmNeeds) => {
  const forget = () => {
    if (settings.get(KEY)) settings.set(KEY, null);
  };

  return {
    /** The program starts with this, so whatever fails here must not end it: the dashboard arms it as well. */
    arm() {
      const last = settings.get(KEY);
      if (!isArming(last)) return;
      try {
        cache.init(userDataFolder, last.userId);
        if (!cache.hasAny()) return;
        setSnippetTandrivelProfileCache(last.profile);
        setMatcherConfig(last.config);
        log.info('armed as in the last run');
      } catch (error) {
        log.error('not armed before the dashboard:', error);
      }
    },
    switched({ state, triggersState }) {
      // The dashboard may open the library only after its first word.
      const userId = profile()?.id ?? cache.getCurrentUserId();
      const config = configOfTriggers(triggersState);
      if (!state || !config.enabled || userId === null) {
        forget();
        return;
      }
      const arming: LastArming = {
        userId: String(userId),
        config,
        profile: getSnippetTandrivelProfileCache(),
      };
      if (JSON.stringify(arming) !== JSON.stringify(settings.get(KEY))) settings.set(KEY, arming);
    },
    forget,
  } satisfies Area & { arm(): void; forget(): void };
};
