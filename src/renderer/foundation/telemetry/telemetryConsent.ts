/** The user's answer to whether the program may report how it is used; shared by all windows. */
import { authService } from '../authService.ts';

/** Null: not answered yet. */
export type TelemetryConsent = 'granted' | 'denied' | null;

export const CONSENT_KEY = 'telemetryConsent';
const OPT_OUT_KEY = 'telemetryOptOut';

const quietly = (run: () => void): void => {
  try {
    run();
  } catch {
    // Without storage there is no consent to keep.
  }
};

export const getTelemetryConsent = (): TelemetryConsent => {
  try {
    const consent = authService.getLocalStorageItem(CONSENT_KEY);
    if (consent === 'granted' || consent === 'denied') return consent;
    // Earlier versions kept a refusal only.
    if (authService.getLocalStorageItem(OPT_OUT_KEY) !== 'true') return null;
  } catch {
    return null;
  }
  quietly(() => authService.setLocalStorageItem(CONSENT_KEY, 'denied'));
  return 'denied';
};

export const setTelemetryConsent = (consent: 'granted' | 'denied'): void =>
  quietly(() => {
    authService.setLocalStorageItem(CONSENT_KEY, consent);
    if (consent === 'denied') authService.setLocalStorageItem(OPT_OUT_KEY, 'true');
    else authService.removeLocalStorageItem(OPT_OUT_KEY);
  });

export const forgetTelemetryConsent = (): void =>
  quietly(() => {
    authService.removeLocalStorageItem(CONSENT_KEY);
    authService.removeLocalStorageItem(OPT_OUT_KEY);
  });
