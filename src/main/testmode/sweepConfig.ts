import { release } from 'node:os';
import type { SweepConfig } from '#shared/selfTest.ts';

const listOf = (text = '') =>
  text
    .split(',')
    .map((item) => item.trim())
    .filter(Boolean);

const osVersion = () => {
  try {
    return release();
  } catch {
    return '';
  }
};

const TIMEOUT_MIN = 90;

/** How an unattended self-test is to run. */
export const readSweepConfig = (env: NodeJS.ProcessEnv, appVersion: string): SweepConfig => {
  const tiers = listOf(env.ZQ_SWEEP_TIERS);
  return {
    autorun: env.ZQ_SWEEP_AUTORUN === '1',
    out: env.ZQ_SWEEP_OUT ?? '',
    tiers: tiers.length > 0 ? tiers : ['0', '1'],
    layouts: listOf(env.ZQ_SWEEP_LAYOUTS),
    timeoutMin: env.ZQ_SWEEP_TIMEOUT_MIN ? Number(env.ZQ_SWEEP_TIMEOUT_MIN) : TIMEOUT_MIN,
    mode: env.ZQ_SWEEP_MODE ?? '',
    appVersion,
    platform: process.platform,
    osVersion: osVersion(),
    sessionType: env.XDG_SESSION_TYPE ?? '',
  };
};
