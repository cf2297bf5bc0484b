import { needOutside } from '../outside/needOutside.ts';
import { forbidden } from '../problem.ts';
import type { Service } from '../service.ts';

const isOff = ({ db }: Service, name: string): boolean =>
  db.value<string | undefined>('SELECT value FROM server_settings WHERE name = ?', name) === 'off';

const setSwitch = ({ db }: Service, name: string, enabled: boolean) =>
  db.change(
    'INSERT OR REPLACE INTO server_settings (name, value) VALUES (?, ?)',
    name,
    enabled ? 'on' : 'off',
  );

/** Asks for the administrators' switch alone. */
export const refuseSwitchedOff = (service: Service): void => {
  if (isOff(service, 'speech')) throw forbidden('Dictation is switched off on this server.');
};

/** Dictation needs a recogniser, and that no administrator has switched it off. */
export const speechEnabled = (service: Service): boolean =>
  !isOff(service, 'speech') && service.outside.find('speech') !== undefined;

/** What somebody has to do before anybody can dictate; nothing when it only was switched off. */
export const speechNotice = (service: Service, accountId: number): string | undefined => {
  try {
    needOutside(service, 'speech', accountId);
    return undefined;
  } catch (error) {
    return (error as Error).message;
  }
};

export const setSpeechEnabled = (service: Service, enabled: boolean): void => {
  setSwitch(service, 'speech', enabled);
  service.events.toAll('whisper_enabled_status_updated', { whisperEnabled: speechEnabled(service) });
};

/** Whether programs may send analytics at all; each user's consent counts on top. */
export const analyticsEnabled = (service: Service): boolean => !isOff(service, 'analytics');

export const setAnalyticsEnabled = (service: Service, enabled: boolean): void => {
  setSwitch(service, 'analytics', enabled);
  service.events.toAll('posthog_enabled_status_updated', { posthogEnabled: enabled });
};
