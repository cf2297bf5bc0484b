import { isAsYouTypeBasedActivation, normalizeInlineExpansionStyle } from '#shared/activationModes.ts';
import type { TriggersState } from '#shared/records.ts';
import type { InlineMatcherConfig } from './matcherState.ts';

/** What the account's settings mean for typed triggers. */
export const configOfTriggers = (triggers: TriggersState = {}): InlineMatcherConfig => ({
  enabled: isAsYouTypeBasedActivation(triggers.activationMode),
  expansionStyle: normalizeInlineExpansionStyle(triggers.inlineExpansionStyle),
  expandOnPunctuation: triggers.inlineExpandOnPunctuation === true,
});
