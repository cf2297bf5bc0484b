import { useEffect, useRef } from 'react';
import { type GuideSnippetRef, isSameId, onboardingGuideStore } from '#renderer/dashboard/data/guideStore.ts';
import { useExpansionReadiness } from '#renderer/dashboard/expansion/health/useExpansionReadiness.ts';
import type { UserAccount } from '#renderer/foundation/account.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { canTypeOnActiveKeyboard, literalOf, usesHotkey } from './guideCard.ts';
import { laterSnippets } from './starterSnippets.ts';

interface Situation {
  user: UserAccount | undefined;
  /** Null while there is nothing to try. */
  guided: GuideSnippetRef | null;
  libraryChanges: number;
  busy: boolean;
}

/**
 * A trigger that the present keyboard can't type would keep the user waiting for ever: the guide then turns to
 * the newest snippet that can be typed. Answers how to call the search off.
 */
export const useRetarget = ({ user, guided, libraryChanges, busy }: Situation): (() => void) => {
  const { layoutId } = useExpansionReadiness();
  const saving = useRef(false);
  const cancel = useRef(() => {});
  const { id: userId, triggersState } = user ?? {};
  const helloKey = triggersState?.starterHelloKey;
  const byHotkey = usesHotkey(user);
  const { id, key, prefix } = guided ?? {};

  // biome-ignore lint/correctness/useExhaustiveDependencies: another layout or library may have another answer
  useEffect(() => {
    if (!id || !key || busy || byHotkey || !/^\d{1,19}$/.test(id)) return;
    let isCancelled = false;
    cancel.current = () => {
      isCancelled = true;
    };
    const search = async () => {
      if (saving.current || (await canTypeOnActiveKeyboard(literalOf({ key, prefix: prefix ?? null }))))
        return;
      const rows = await resourceSyncService.ownedRows(userId).catch(() => []);
      for (const row of laterSnippets(rows, id, helloKey)) {
        const isTypeable = await canTypeOnActiveKeyboard(literalOf(row));
        if (isCancelled || !isSameId(onboardingGuideStore.readGuideSnapshot().userId, userId)) return;
        if (!isTypeable) continue;
        saving.current = true;
        track('onboarding_guide_retargeted', { reason: 'untypeable' });
        await onboardingGuideStore.updateGuide(userId, 'saved', row.id);
        saving.current = false;
        return;
      }
    };
    void search();
    return cancel.current;
  }, [id, key, prefix, userId, helloKey, byHotkey, layoutId, libraryChanges, busy]);

  return () => cancel.current();
};
