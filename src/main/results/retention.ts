import type { ResultRetention } from '#shared/records.ts';

const HOUR_MS = 60 * 60 * 1000;

/** How long a result stays; null is for ever. */
const LIFETIMES: Record<ResultRetention, number | null> = {
  off: 0,
  '24h': 24 * HOUR_MS,
  '7d': 7 * 24 * HOUR_MS,
  '30d': 30 * 24 * HOUR_MS,
  forever: null,
};

export const normaliseRetention = (value: unknown): ResultRetention => {
  const text = String(value ?? '').trim();
  return Object.hasOwn(LIFETIMES, text) ? (text as ResultRetention) : 'off';
};

export const expiresAtForRetention = (retention: ResultRetention, from = new Date()): string | null => {
  const lifetime = LIFETIMES[retention];
  return lifetime === null ? null : new Date(from.getTime() + lifetime).toISOString();
};
