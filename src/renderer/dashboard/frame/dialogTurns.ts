/** Dialogs that open by themselves wait for each other, and for those that the user has opened: one at a time. */
import { useEffect, useSyncExternalStore } from 'react';
import { useShared } from '../../foundation/storeHooks.ts';

/** The most urgent first. What comes next time needs a line here. */
const ORDER = ['consent', 'elevatedTarget', 'offReminder'] as const;
export type SelfOpening = (typeof ORDER)[number];

export const createDialogTurns = () => {
  const waiting = new Set<SelfOpening>();
  const listeners = new Set<() => void>();
  let holder: SelfOpening | undefined;

  const next = () => {
    // Whoever is shown stays, also when something more urgent comes.
    if (holder && waiting.has(holder)) return;
    holder = ORDER.find((dialog) => waiting.has(dialog));
    for (const listener of [...listeners]) listener();
  };
  return {
    holder: () => holder,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** Answers how to give the turn, or the place in the row, back. */
    wait(dialog: SelfOpening) {
      waiting.add(dialog);
      next();
      return () => {
        waiting.delete(dialog);
        next();
      };
    },
  };
};

const turns = createDialogTurns();

/** Whether one that opens by itself is shown, for those that are opened by a call. */
export const isDialogShown = (): boolean => turns.holder() !== undefined;

/** Whether the dialog may be shown now, as long as it wants to be. */
export const useDialogTurn = (dialog: SelfOpening, wanted: boolean): boolean => {
  const userIsBusy = useShared((state) => state.modalReducer.opened);
  useEffect(() => (wanted ? turns.wait(dialog) : undefined), [dialog, wanted]);
  const holder = useSyncExternalStore(turns.subscribe, turns.holder);
  return wanted && holder === dialog && !userIsBusy;
};
