import type { MatcherDeps } from './matcherDeps.ts';
import type { MatcherState } from './matcherState.ts';

/** Where the user looks for snippets or names them: what is typed there is no trigger. */
export const leavesTriggers = (
  { suppressed }: Pick<MatcherState, 'suppressed'>,
  deps: Pick<MatcherDeps, 'isSnippetSearchInFront' | 'ourWindowHasRealFocus'>,
): boolean => deps.isSnippetSearchInFront?.() || (suppressed && deps.ourWindowHasRealFocus());
