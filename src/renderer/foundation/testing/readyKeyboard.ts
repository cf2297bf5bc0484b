import type { ExpansionReadinessSnapshot } from '#shared/records.ts';

/** A keyboard on which triggers expand, for pages that teach them. */
export const readyKeyboard: ExpansionReadinessSnapshot = {
  prefix: ';',
  prefixSource: 'rows',
  literal: ';hello',
  canType: true,
  combo: null,
  layoutId: 'us',
  demoArmed: true,
  demoBareArmed: true,
  indexSize: 3,
  matcherEnabled: true,
  reason: 'prefix-to-teach',
  category: 'other',
  cjkLanguage: null,
  isLatin: true,
};
