/**
 * Fixed answers to the messages whose feature is not part of the program yet, so that pages get what they
 * would get where the feature can't work. A feature that arrives takes its lines away.
 */
import type { RequestHandlers } from '#main/handlers.ts';

const no = () => false;
const yes = () => true as const;
const unknown = () => null;

const notSent = () => ({ ok: false, error: 'not available' });

export const laterRequests = {
  // Keyboard self-test
  testEngineStatus: () => ({ enabled: false }),
  testSetFakeLayout: no,
  testClearFakeLayout: yes,
  testLoadWinLayout: no,
  testClearForcedLayout: yes,
  testRealCharMap: unknown,
  testLayoutAdvice: unknown,
  testOsListSources: unknown,
  testOsCurrentLayout: () => ({ platform: process.platform }),
  testOsActivateLayout: () => ({ platform: process.platform, ...notSent() }),
  testOsResetLayout: () => ({ ok: false }),
  testWinListLayouts: () => [],
  testWinSubstitutes: () => ({}),
  testFocusWindow: no,
  testForeground: () => ({ ours: null, title: null }),
  testClickOurWindowAt: notSent,
  testNativeType: ({ text }) => ({ typed: 0, missing: [...text], error: 'not available' }),
  testNativeScancode: notSent,
  testTypeIntoOurForeground: () => ({ ...notSent(), injected: 0 }),
  testFeedKeys: () => ({ fed: 0, error: 'not available' }),
  testSeedDemo: () => ({ armed: false, literal: '', indexSize: 0 }),
  testSweepConfig: unknown,
  testWriteReport: notSent,
  testScreenshot: notSent,
  testSweepLog: yes,
  testSweepDone: yes,
} satisfies Partial<RequestHandlers>;
