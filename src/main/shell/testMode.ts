export const isTestMode = (): boolean => process.env.ZQ_TEST_MODE === '1';

/** Test runs must not count as people's use. */
export const isTelemetryMuted = (): boolean => isTestMode() && process.env.ZQ_TEST_TELEMETRY !== '1';
