import { useEffect, useSyncExternalStore } from 'react';
import { ask, listen, windowBridge } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import type { ExpansionReadinessSnapshot } from '#shared/records.ts';

/** The reason "unmounted" tells that the main process has not answered yet. */
let snapshot: ExpansionReadinessSnapshot = {
  prefix: null,
  prefixSource: 'none',
  literal: null,
  canType: null,
  combo: null,
  layoutId: null,
  demoArmed: false,
  demoBareArmed: false,
  indexSize: 0,
  matcherEnabled: false,
  reason: 'unmounted',
  category: null,
  cjkLanguage: null,
  isLatin: null,
};
const readers = new Set<() => void>();
let isListening = false;

const accept = (next: ExpansionReadinessSnapshot): void => {
  snapshot = next;
  for (const reader of readers) reader();
};

const subscribe = (reader: () => void) => {
  readers.add(reader);
  return () => readers.delete(reader);
};

/** For code without a screen; somebody must use the hook below meanwhile. */
export const expansionReadiness = { get: () => snapshot, subscribe };

/** What the main process knows of the keyboard and the triggers; one copy for the whole page. */
export const useExpansionReadiness = (): ExpansionReadinessSnapshot => {
  const userId = useShared((state) => state.usersReducer.user?.id);
  const prefix = useShared((state) => state.usersReducer.user?.triggersState?.inlinePrefix ?? null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another user's readiness is another one
  useEffect(() => {
    if (!isListening && windowBridge()) {
      isListening = true;
      listen('ExpansionReadinessChanged', accept);
    }
    void ask('setAccountTriggerPrefix', prefix);
    void ask('readExpansionReadiness').then((answer) => answer && accept(answer));
  }, [userId, prefix]);
  return useSyncExternalStore(subscribe, () => snapshot);
};
