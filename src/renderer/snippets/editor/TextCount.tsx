/** How long the written text is. It changes with each key, for which no form should be drawn anew. */
import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { tellAll } from '#renderer/foundation/tellAll.ts';

const createTextCount = () => {
  let count = 0;
  const listeners = new Set<() => void>();
  return {
    get: () => count,
    set(next: number) {
      count = next;
      tellAll(listeners);
    },
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
};
type Count = ReturnType<typeof createTextCount>;

export const useTextCount = (): Count => useState(createTextCount)[0];

export const TextCount = ({ of, children }: { of: Count; children(count: number): ReactNode }) =>
  children(useSyncExternalStore(of.subscribe, of.get));
