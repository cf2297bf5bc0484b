import { normalizeInlineExpansionStyle } from '#shared/activationModes.ts';
import type { InlineMatcherConfig } from './matcherState.ts';

/** Whatever a page sends becomes a complete configuration. */
export const sanitizeInlineMatcherConfig = (input: unknown): InlineMatcherConfig => {
  const { enabled, expansionStyle, expandOnPunctuation } = (input ?? {}) as Record<string, unknown>;
  return {
    enabled: Boolean(enabled),
    expansionStyle: normalizeInlineExpansionStyle(expansionStyle),
    expandOnPunctuation: expandOnPunctuation === true,
  };
};
