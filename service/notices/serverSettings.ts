import type { Service } from '../service.ts';

/** Dictation needs a transcription endpoint, which this service has not got. */
export const WHISPER_ENABLED = false;

/** Whether programs may send analytics at all; each user's consent counts on top. */
export const analyticsEnabled = ({ db }: Service): boolean =>
  db.value<string | undefined>("SELECT value FROM server_settings WHERE name = 'analytics'") !== 'off';

export const setAnalyticsEnabled = ({ db, events }: Service, enabled: boolean): void => {
  db.change(
    "INSERT OR REPLACE INTO server_settings (name, value) VALUES ('analytics', ?)",
    enabled ? 'on' : 'off',
  );
  events.toAll('posthog_enabled_status_updated', { posthogEnabled: enabled });
};
