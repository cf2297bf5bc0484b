import { useEffect, useState } from 'react';
import { ask } from '#renderer/foundation/bridge.ts';
import type { Id } from '#shared/records.ts';
import { triggerLiteralOf } from '#shared/snippet/triggerRules.ts';

/** The triggers of all snippets on this computer but the one that is being edited. */
export const useLibraryTriggerLiterals = (editedId?: Id | null): string[] => {
  const [literals, setLiterals] = useState<string[]>([]);
  useEffect(() => {
    let isCurrent = true;
    void ask('listCachedTriggerKeys').then((rows) => {
      if (!isCurrent || !Array.isArray(rows)) return;
      const others = rows.filter(({ id }) => String(id) !== String(editedId ?? ''));
      setLiterals(others.map(triggerLiteralOf).filter(Boolean));
    });
    return () => {
      isCurrent = false;
    };
  }, [editedId]);
  return literals;
};
