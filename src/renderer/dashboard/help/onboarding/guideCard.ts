/** What the guide's card says, and when. */

import type { GuideSnippetRef, OnboardingGuideSnapshot } from '#renderer/dashboard/data/guideStore.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { request } from '#renderer/foundation/bridge.ts';
import { appUtils } from '#renderer/ui/appUtils.ts';
import { isTriggerBasedOnlyActivation, normalizeInlineExpansionStyle } from '#shared/activationModes.ts';
import type { TextKey } from '#shared/translationTable.ts';

export type GuideCardMode = 'none' | 'legacy' | 'start' | 'resume' | 'missing' | 'try' | 'done';

interface Facts {
  guide: OnboardingGuideSnapshot;
  user: UserAccount | undefined;
  pureWayland: boolean;
  hotkeyUnsupported: boolean;
}

export const usesHotkey = (user: UserAccount | undefined): boolean =>
  isTriggerBasedOnlyActivation(user?.triggersState?.activationMode);

/** "legacy" stands for the plain hint, wherever the guide's instructions can't work. */
export const guideCardMode = ({ guide, user, pureWayland, hotkeyUnsupported }: Facts): GuideCardMode => {
  if (!user?.id || guide.awaiting || (!guide.unavailable && !guide.answered)) return 'none';
  if (guide.unavailable || !guide.data) return 'legacy';
  if (pureWayland || (usesHotkey(user) && (hotkeyUnsupported || !user.hotkey))) return 'legacy';
  const { progress, eligible, resource, resourceMissing } = guide.data;
  if (progress?.dismissed) return 'none';
  if (guide.justCompleted) return 'done';
  if (progress?.step === 'done') return 'none';
  if (eligible !== true) return 'legacy';
  if (progress?.resourceId && resourceMissing) return 'missing';
  if (progress?.step === 'try' && resource) return 'try';
  return progress?.step === 'create' ? 'resume' : 'start';
};

export interface TryLine {
  textKey: TextKey;
  /** What is to be typed. */
  literal: string;
  hotkey?: string;
}

export const literalOf = ({ key, prefix }: Pick<GuideSnippetRef, 'key' | 'prefix'>): string =>
  `${prefix ?? ''}${key}`;

export const guideTryLine = (
  user: UserAccount | undefined,
  snippet: Pick<GuideSnippetRef, 'key' | 'prefix'>,
): TryLine => {
  if (usesHotkey(user)) {
    const hotkey = appUtils.replaceAllMacCommandsForTrigger(user?.hotkey ?? '');
    return { textKey: 'onboardingGuide.tryHotkey', literal: snippet.key, hotkey };
  }
  const { inlineExpansionStyle, inlineExpandOnPunctuation } = user?.triggersState ?? {};
  const literal = literalOf(snippet);
  if (normalizeInlineExpansionStyle(inlineExpansionStyle) === 'instant') {
    return { textKey: 'onboardingGuide.tryInstant', literal };
  }
  return inlineExpandOnPunctuation === true
    ? { textKey: 'onboardingGuide.tryPunctuation', literal }
    : { textKey: 'onboardingGuide.tryDelimiter', literal };
};

/** Whether the text can be typed now. What nobody can answer counts as typeable. */
export const canTypeOnActiveKeyboard = async (text: string): Promise<boolean> => {
  try {
    for (const character of new Set(text)) {
      if ((await request('checkCanTypeChar', character)) === false) return false;
    }
  } catch {
    // Without an answer the text counts as typeable.
  }
  return true;
};
