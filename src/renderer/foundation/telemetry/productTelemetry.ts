/**
 * Reports how the program is used, as far as the user allows. Without an answer yet the reports have no name
 * and leave nothing on the disk; a refusal, the service's global switch or a missing project key keep the
 * analytics library from being loaded at all. No call here ever fails.
 */
import type { Id } from '#shared/records.ts';
import { authService } from '../authService.ts';
import { ask, tell, windowBridge } from '../bridge.ts';
import { type AnalyticsClient, type AnalyticsSetup, startAnalyticsClient } from './analyticsClient.ts';
import { appRouteOnly } from './scrubCapture.ts';
import {
  CONSENT_KEY,
  forgetTelemetryConsent,
  getTelemetryConsent,
  setTelemetryConsent,
  type TelemetryConsent,
} from './telemetryConsent.ts';

type Properties = Record<string, unknown>;

const DISABLED_KEY = 'posthogGloballyDisabled';
const FIRST_BOOT_KEY = 'zq_first_boot_at';
/** What is reported while the library loads waits for it. */
const MAX_WAITING = 50;

interface Settings {
  projectKey: string;
  endpoint: string;
  start: (setup: () => AnalyticsSetup | null) => Promise<AnalyticsClient | null>;
}

const guard = (run: () => void): void => {
  try {
    run();
  } catch {
    // A report is never worth an error.
  }
};

const isGranted = (): boolean => getTelemetryConsent() === 'granted';

export const createProductTelemetry = ({ projectKey, endpoint, start }: Settings) => {
  let client: AnalyticsClient | null = null;
  let waiting: (() => void)[] | null = null;
  let optedOut = false;
  let durable = false;
  let globallyDisabled = false;
  let mainReceiverReady = false;
  let followsOtherWindows = false;
  let osRelease = 'unknown';
  let firstBootAt: string | null = null;

  const isStoredAsDisabled = (): boolean => {
    try {
      return authService.getLocalStorageItem(DISABLED_KEY) === 'true';
    } catch {
      return false;
    }
  };

  const wipeClientState = (): void =>
    guard(() => {
      if (!projectKey) return;
      for (let index = localStorage.length - 1; index >= 0; index -= 1) {
        const key = localStorage.key(index);
        if (key?.startsWith(`ph_${projectKey}`)) localStorage.removeItem(key);
      }
    });

  const superProperties = (): Properties => ({
    os_platform: windowBridge()?.platform || 'unknown',
    os_release: osRelease,
    arch: windowBridge()?.arch || 'unknown',
    app_version: windowBridge()?.appVersion || 'unknown',
    ...(!location.href.includes('app.asar') && { dev_build: true }),
  });

  const registerFirstBoot = (): void =>
    guard(() => {
      const stored = durable ? authService.getLocalStorageItem(FIRST_BOOT_KEY) : null;
      firstBootAt = stored || firstBootAt || new Date().toISOString();
      client?.register({ is_new_install: !stored, first_boot_at: firstBootAt });
      if (durable && !stored) authService.setLocalStorageItem(FIRST_BOOT_KEY, firstBootAt);
    });

  /** Each reset of the library forgets what is told here. */
  const describeProgram = (): void => {
    guard(() => client?.register(superProperties()));
    registerFirstBoot();
  };

  /** The library keeps the user's choice by itself, also one that was changed while it wasn't loaded. */
  const applyConsentToClient = (): void =>
    guard(() => (isGranted() ? client?.optIn() : client?.clearOptState()));

  const tellMainProcess = (): void => {
    if (client && mainReceiverReady) tell('markTelemetryReady');
  };

  const learnOsRelease = async (): Promise<void> => {
    const release = await ask('readOsRelease', undefined, 'unknown');
    if (release === 'unknown') return;
    osRelease = release;
    guard(() => client?.register({ os_release: release }));
  };

  const mayStart = (): boolean => !globallyDisabled && getTelemetryConsent() !== 'denied';

  const startClient = async (): Promise<void> => {
    const held: (() => void)[] = [];
    waiting = held;
    try {
      const started = await start(() => {
        if (!mayStart()) return null;
        durable = isGranted();
        return { projectKey, endpoint, persistence: durable ? 'localStorage+cookie' : 'memory', optedOut };
      });
      if (!started) return;
      client = started;
      describeProgram();
      if (!optedOut) applyConsentToClient();
    } catch {
      // A library that could not be loaded is tried again by a later call.
    } finally {
      waiting = null;
    }
    if (!client) return;
    for (const report of held) report();
    tellMainProcess();
    if (osRelease === 'unknown') void learnOsRelease();
  };

  const initTelemetry = (startOptedOut = false): void => {
    if (isStoredAsDisabled()) globallyDisabled = true;
    if (!isGranted()) wipeClientState();
    if (client || !projectKey || globallyDisabled || windowBridge()?.telemetryMutedForTests) return;
    optedOut = startOptedOut;
    if (!waiting) void startClient();
  };

  const dropToMemory = (force: boolean): void =>
    guard(() => {
      if (!client || !(durable || force)) return;
      client.keepStateIn('memory');
      durable = false;
      client.reset();
      describeProgram();
      if (optedOut || globallyDisabled) client.optOut();
    });

  const setTelemetryOptOut = (optOut: boolean): void => {
    optedOut = Boolean(optOut);
    if (!optedOut) {
      if (!globallyDisabled) applyConsentToClient();
      return;
    }
    guard(() => {
      client?.reset();
      describeProgram();
      client?.optOut();
    });
    wipeClientState();
  };

  const clearTelemetryConsent = (force = false): void => {
    forgetTelemetryConsent();
    dropToMemory(force);
  };

  const upgradeTelemetryPersistence = (): void =>
    guard(() => {
      if (!client || durable || !isGranted()) return;
      client.keepStateIn('localStorage+cookie');
      durable = true;
      if (firstBootAt && !authService.getLocalStorageItem(FIRST_BOOT_KEY)) {
        authService.setLocalStorageItem(FIRST_BOOT_KEY, firstBootAt);
      }
    });

  const report = (send: (to: AnalyticsClient) => void): void => {
    if (optedOut || globallyDisabled) return;
    if (client) {
      const to = client;
      guard(() => send(to));
    } else if (waiting && waiting.length < MAX_WAITING) {
      waiting.push(() => report(send));
    }
  };

  const track = (event: string, properties: Properties = {}): void =>
    report((to) => to.capture(event, properties));

  const disableTelemetryGlobally = (): void => {
    globallyDisabled = true;
    guard(() => authService.setLocalStorageItem(DISABLED_KEY, true));
    guard(() => client?.optOut());
  };

  const enableTelemetryGlobally = (): boolean => {
    const wasOn = globallyDisabled || isStoredAsDisabled();
    globallyDisabled = false;
    guard(() => authService.removeLocalStorageItem(DISABLED_KEY));
    if (!wasOn) return false;
    if (!client) autoInitTelemetry(getTelemetryConsent());
    else if (!optedOut) applyConsentToClient();
    return true;
  };

  /** What another window has changed holds here too. */
  const applyConsentFromStorage = ({ key, newValue }: Pick<StorageEvent, 'key' | 'newValue'>): void => {
    if (key === DISABLED_KEY) {
      if (newValue === 'true') disableTelemetryGlobally();
      else enableTelemetryGlobally();
    } else if (key === CONSENT_KEY && newValue === 'denied') {
      setTelemetryOptOut(true);
    } else if (key === CONSENT_KEY && (newValue === 'granted' || newValue === null)) {
      if (newValue === null) dropToMemory(true);
      initTelemetry();
      setTelemetryOptOut(false);
    }
  };

  const autoInitTelemetry = (consent: TelemetryConsent): void => {
    if (!followsOtherWindows) window.addEventListener('storage', applyConsentFromStorage);
    followsOtherWindows = true;
    if (consent === 'denied') wipeClientState();
    else initTelemetry();
  };

  return {
    initTelemetry,
    autoInitTelemetry,
    clearTelemetryConsent,
    upgradeTelemetryPersistence,
    setTelemetryOptOut,
    isTelemetryOptedOut: (): boolean => optedOut,
    disableTelemetryGlobally,
    enableTelemetryGlobally,
    applyConsentFromStorage,
    track,

    /** Follows the account's answer. */
    syncTelemetryConsent(consent: unknown): void {
      if (consent === 'granted' || consent === 'denied') setTelemetryConsent(consent);
      else clearTelemetryConsent();
      if (consent !== 'denied') initTelemetry();
      setTelemetryOptOut(consent === 'denied');
    },

    identifyUser: (userId: Id, properties: Properties = {}): void =>
      report((to) => {
        if (!isGranted()) return;
        upgradeTelemetryPersistence();
        to.identify(String(userId), { ...superProperties(), ...properties });
      }),

    /** A press of something in the interface, by its name. */
    trackProductUi(name: string, properties?: Properties): void {
      const clean = String(name ?? '')
        .replace(/[^A-Za-z0-9._-]/g, '_')
        .slice(0, 100);
      if (clean) track(`ui.${clean}`, properties);
    },

    trackPageview(address: string): void {
      const route = appRouteOnly(address);
      track('$pageview', { $current_url: route, route });
    },

    /** At sign-out: the next user is somebody else, who has not answered yet. */
    resetTelemetry(): void {
      optedOut = false;
      clearTelemetryConsent(true);
      setTelemetryOptOut(false);
      wipeClientState();
    },

    /** The dashboard now takes the main process's reports; they are sent once there is somebody to send them. */
    markMainTelemetryReceiverReady(): void {
      mainReceiverReady = true;
      tellMainProcess();
    },
  };
};

export const productTelemetry = createProductTelemetry({
  projectKey: import.meta.env?.VITE_TELEMETRY_KEY ?? '',
  endpoint: import.meta.env?.VITE_TELEMETRY_ENDPOINT ?? '',
  start: startAnalyticsClient,
});
export const { track, trackProductUi, trackPageview } = productTelemetry;
