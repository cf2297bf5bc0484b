/** What shows by itself waits for each other: one at a time. The most urgent stands first. */
import { useEffect, useSyncExternalStore } from 'react';
import { windowBridge } from '../foundation/bridge.ts';
import { useShared } from '../foundation/storeHooks.ts';

const DIALOGS = ['consent', 'tutorial', 'elevatedTarget', 'offReminder', 'appTour', 'reviewPrompt'] as const;
/** The cards above the user's snippets. */
const CARDS = ['permission', 'guide', 'reviewPrompt', 'discover', 'whatsNew', 'phrases'] as const;

interface Rules {
  /** Whoever is shown stays, also when something more urgent comes. */
  shownStays: boolean;
}

export const createTurns = <Name extends string>(order: readonly Name[], { shownStays }: Rules) => {
  const waiting = new Set<Name>();
  const listeners = new Set<() => void>();
  let holder: Name | undefined;
  let isUserBusy = false;

  const next = () => {
    if (shownStays && holder && waiting.has(holder)) return;
    holder = isUserBusy ? undefined : order.find((name) => waiting.has(name));
    for (const listener of [...listeners]) listener();
  };
  return {
    holder: () => holder,
    isWaiting: (name: Name) => waiting.has(name),
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    /** The user has a dialog of their own open: nobody's turn begins. One that has begun goes on below it. */
    userIsBusy(busy: boolean) {
      if (busy === isUserBusy) return;
      isUserBusy = busy;
      next();
    },
    /** Answers how to give the turn, or the place in the row, back. */
    wait(name: Name) {
      waiting.add(name);
      next();
      return () => {
        waiting.delete(name);
        // What ends one wish may begin another, more urgent than those that wait: it joins the row in this very turn.
        queueMicrotask(next);
      };
    },
  };
};

const dialogs = createTurns(DIALOGS, { shownStays: true });
const cards = createTurns(CARDS, { shownStays: false });

/** Whether one that opens by itself is shown, for those that are opened by a call. */
export const isDialogShown = (name?: (typeof DIALOGS)[number]): boolean =>
  name ? dialogs.holder() === name : dialogs.holder() !== undefined;

/** Shown already, or as soon as its turn comes. */
export const isDialogWanted = (name: (typeof DIALOGS)[number]): boolean => dialogs.isWaiting(name);

/** On a Mac the first thing to settle is whether the program may type at all. The tutorial asks for it itself. */
const AFTER_MAC_ACCESS: readonly string[] = ['consent', 'appTour', 'reviewPrompt'];

/** Whether the dialog may be shown now, as long as it wants to be. It may open others from within. */
export const useDialogTurn = (name: (typeof DIALOGS)[number], wanted: boolean): boolean => {
  const isUserBusy = useShared((state) => state.modalReducer.opened);
  useEffect(() => dialogs.userIsBusy(isUserBusy), [isUserBusy]);
  const isAccessOpen = useShared((state) => !state.generalReducer.macA11yGateResolved);
  const mustWait = isAccessOpen && AFTER_MAC_ACCESS.includes(name) && windowBridge()?.platform === 'darwin';
  const mayCome = wanted && !mustWait;
  useEffect(() => (mayCome ? dialogs.wait(name) : undefined), [name, mayCome]);
  return useSyncExternalStore(dialogs.subscribe, dialogs.holder) === name && mayCome;
};

export const useShownCard = () => useSyncExternalStore(cards.subscribe, cards.holder);

/** Whether the card may be shown now, as long as it has something to say. */
export const useCardTurn = (name: (typeof CARDS)[number], wanted: boolean): boolean => {
  useEffect(() => (wanted ? cards.wait(name) : undefined), [name, wanted]);
  return useSyncExternalStore(cards.subscribe, cards.holder) === name && wanted;
};
