import { useEffect } from 'react';
import { type GuideSnippetRef, isSameId, onboardingGuideStore } from '#renderer/dashboard/data/guideStore.ts';
import { resourceSyncService } from '#renderer/foundation/sync/resourceSyncService.ts';
import { SNIPPETS_CHANGED } from '#renderer/snippets/resourceActions.ts';
import type { Id } from '#shared/records.ts';
import { literalOf } from './guideCard.ts';

const refresh = () => void onboardingGuideStore.refreshGuideAfterSnippetChange();

/** The guided snippet may get another trigger or go, here or on another computer: what the card says must hold. */
export const useFreshGuide = (userId: Id | undefined, guided: GuideSnippetRef | null, changes: number) => {
  useEffect(() => {
    window.addEventListener(SNIPPETS_CHANGED, refresh);
    return () => window.removeEventListener(SNIPPETS_CHANGED, refresh);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the library has changed, not what the card makes of it
  useEffect(() => {
    if (!guided) return;
    let isOver = false;
    const compare = async () => {
      const rows = await resourceSyncService.ownedRows(userId).catch(() => []);
      const row = rows.find(({ id }) => isSameId(id, guided.id));
      const isTrue = row && literalOf(row) === literalOf(guided);
      if (!isOver && rows.length > 0 && !isTrue) refresh();
    };
    void compare();
    return () => {
      isOver = true;
    };
  }, [changes]);
};
