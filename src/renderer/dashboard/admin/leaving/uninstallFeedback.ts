import { labelOf } from './labelOf.ts';

const SOURCES = new Map([
  ['uninstall', 'Uninstall (NSIS)'],
  ['inactivity', 'Inactivity email'],
  ['manual', 'Manual / direct link'],
]);

const REASONS = new Map([
  ['too_slow', 'Too slow / heavy'],
  ['missing_features', 'Missing features'],
  ['too_complex', 'Too complex'],
  ['found_alternative', 'Found alternative'],
  ['pricing', 'Pricing'],
  ['pricing_too_expensive', 'Pricing: too expensive'],
  ['pricing_no_subscription', 'Pricing: no subscription wanted'],
  ['pricing_free_too_limited', 'Pricing: free plan too limited'],
  ['pricing_free_alternative', 'Pricing: found a free alternative'],
  ['pricing_unaware_discount', "Pricing: didn't know price / discount"],
  ['bugs', 'Bugs / instability'],
  ['just_trying', 'Just trying it out'],
  ['other', 'Other'],
]);

export const sourceLabel = (source: string | null | undefined): string => labelOf(SOURCES, source);

export const reasonsText = (codes: string | null | undefined): string => {
  if (!codes) return '-';
  const parts = codes.split(',').map((code) => code.trim());
  return parts
    .filter(Boolean)
    .map((code) => labelOf(REASONS, code))
    .join(', ');
};

const MOST = 5;
export const starsText = (rating: number | string | null | undefined): string => {
  const stars = Number(rating);
  return stars >= 1 && stars <= MOST ? '★'.repeat(stars) + '☆'.repeat(MOST - Math.floor(stars)) : '-';
};
