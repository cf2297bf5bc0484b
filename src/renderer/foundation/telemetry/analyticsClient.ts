import { scrubCaptureForPrivacy } from './scrubCapture.ts';

type Properties = Record<string, unknown>;
export type Persistence = 'memory' | 'localStorage+cookie';

/** What the program needs of the analytics library. */
export interface AnalyticsClient {
  register(properties: Properties): void;
  identify(userId: string, properties: Properties): void;
  capture(event: string, properties: Properties): void;
  keepStateIn(persistence: Persistence): void;
  /** A new identity, also of the device. */
  reset(): void;
  optOut(): void;
  optIn(): void;
  clearOptState(): void;
}

export interface AnalyticsSetup {
  projectKey: string;
  endpoint: string;
  persistence: Persistence;
  optedOut: boolean;
}

/** Loaded only where telemetry is configured and allowed. This build of it loads no further scripts. */
export const startAnalyticsClient = async (setup: () => AnalyticsSetup | null) => {
  const { default: posthog } = await import('posthog-js/dist/module.slim.no-external.js');
  // Consent may have gone while the library was loading.
  const chosen = setup();
  if (!chosen) return null;
  posthog.init(chosen.projectKey, {
    api_host: chosen.endpoint,
    persistence: chosen.persistence,
    autocapture: false,
    capture_pageview: false,
    capture_pageleave: true,
    capture_performance: false,
    capture_exceptions: false,
    capture_heatmaps: false,
    capture_dead_clicks: false,
    disable_session_recording: true,
    disable_surveys: true,
    disable_external_dependency_loading: true,
    advanced_disable_flags: true,
    // A window of the program is never a visiting robot.
    opt_out_useragent_filter: true,
    person_profiles: 'identified_only',
    before_send: scrubCaptureForPrivacy,
    loaded: (client) => {
      if (chosen.optedOut) client.opt_out_capturing();
    },
  });
  const client: AnalyticsClient = {
    register: (properties) => posthog.register(properties),
    identify: (userId, properties) => posthog.identify(userId, properties),
    capture: (event, properties) => posthog.capture(event, properties),
    keepStateIn: (persistence) => posthog.set_config({ persistence }),
    reset: () => posthog.reset(true),
    optOut: () => posthog.opt_out_capturing(),
    optIn: () => posthog.opt_in_capturing({ captureEventName: false }),
    clearOptState: () => posthog.clear_opt_in_out_capturing(),
  };
  return client;
};
