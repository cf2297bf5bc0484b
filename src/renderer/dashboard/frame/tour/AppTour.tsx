import { useEffect, useRef, useState } from 'react';
import { routesFor } from '#renderer/dashboard/frame/dashboardRoutes.ts';
import {
  deferDiscoverThisRun,
  isAppTourDone,
  isAppTourDue,
  markAppTourDone,
} from '#renderer/dashboard/help/onboarding/cardFlags.ts';
import { updateUserProperty } from '#renderer/foundation/actions/authActions.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { useDialogTurn } from '#renderer/ui/turns.ts';
import { type AppTourStep, buildTourSteps, closeProfileMenu, tourTarget } from './appTourSteps.ts';
import { TourBubble } from './TourBubble.tsx';

/** Right after the start the switch is still on its way, and other dialogs too. */
const SETTLES_MS = 1500;

/** The tour starts once for each load of the page, whoever signs in. */
let wasStarted = false;
let wasDoneSent = false;

interface Shown {
  step: AppTourStep;
  anchor: HTMLElement;
}

const Tour = ({ steps, onEnd }: { steps: AppTourStep[]; onEnd(): void }) => {
  const [shown, setShown] = useState<Shown | null>(null);
  const moves = useRef(0);

  /** Goes to the next step that has something to stand beside. */
  const show = async (from: number, direction: 1 | -1) => {
    moves.current += 1;
    const move = moves.current;
    const before = shown;
    setShown(null);
    for (let index = from; index >= 0; index += direction) {
      const step = steps[index];
      if (!step) return onEnd();
      await step.before();
      if (move !== moves.current) return;
      const anchor = tourTarget(step.target);
      if (anchor?.getClientRects().length) return setShown({ step, anchor });
    }
    if (before) setShown(before);
    else onEnd();
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: from the first step on, once
  useEffect(() => {
    void show(0, 1);
    return () => {
      moves.current += 1;
      // The menu closes once the bubble above it is gone as well.
      setTimeout(closeProfileMenu);
    };
  }, []);

  if (!shown) return null;
  const index = steps.findIndex(({ id }) => id === shown.step.id);
  return (
    <TourBubble
      key={shown.step.id}
      {...shown}
      onMove={(direction) => void show(index + direction, direction)}
      onEnd={onEnd}
    />
  );
};

/** Leads a new user once through the navigation, after the tutorial and not on the same day. */
export const AppTour = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const user = useShared((state) => state.usersReducer.user);
  const on = useShared((state) => state.generalReducer.watchResources);
  const [wanted, setWanted] = useState(false);
  const [isSettled, setSettled] = useState(false);
  const { id, tutorialDone } = user ?? {};

  const saveDone = () => {
    if (id) void dispatch(updateUserProperty(id, { tutorialDone: true }));
  };

  useEffect(() => {
    const timer = setTimeout(() => setSettled(true), SETTLES_MS);
    return () => clearTimeout(timer);
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: whenever the switch is brought in line with the account
  useEffect(() => {
    if (!isSettled || !id || tutorialDone === true) return;
    if (isAppTourDone(id)) {
      if (!wasDoneSent) saveDone();
      wasDoneSent = true;
      return;
    }
    if (wasStarted || !isAppTourDue(user)) return;
    wasStarted = true;
    setWanted(true);
  }, [isSettled, on, user]);

  const mayShow = useDialogTurn('appTour', wanted);
  if (!mayShow) return null;

  const end = () => {
    setWanted(false);
    markAppTourDone(id);
    // One tour a day: its card offers the next.
    deferDiscoverThisRun();
    saveDone();
  };
  const maySeeTeams = routesFor(user).some(({ name, hide }) => name === 'My Teams' && !hide);
  return <Tour steps={buildTourSteps(user, maySeeTeams, t)} onEnd={end} />;
};
