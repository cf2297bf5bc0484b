import { useEffect, useState } from 'react';
import { allCachedTriggers } from '#renderer/foundation/sync/cachePieces.ts';
import type { Id } from '#shared/records.ts';
import { triggerLiteralOf } from '#shared/snippet/triggerRules.ts';

/** The triggers of all snippets on this computer but the one that is being edited. */
export const useLibraryTriggerLiterals = (editedId?: Id | null): string[] => {
  const [literals, setLiterals] = useState<string[]>([]);
  useEffect(() => {
    let isCurrent = true;
    const read = async () => {
      const rows = await allCachedTriggers();
      const others = rows.filter(({ id }) => String(id) !== String(editedId ?? ''));
      if (isCurrent) setLiterals(others.map(triggerLiteralOf).filter(Boolean));
    };
    // Without them the form warns of nothing.
    read().catch(() => {});
    return () => {
      isCurrent = false;
    };
  }, [editedId]);
  return literals;
};
