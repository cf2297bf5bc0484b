/** Greets whoever has not been through the tutorial, and shows its steps again when asked for. */
import { lazy, Suspense, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useShared, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { useDialogTurn } from '#renderer/ui/turns.ts';
import { createTutorial } from './coach/tutorial.ts';
import { TutorialContext } from './steps/useTutorial.ts';

const TutorialDialog = lazy(async () => ({
  default: (await import('./steps/TutorialDialog.tsx')).TutorialDialog,
}));

export const TutorialModal = () => {
  const store = useWindowStore();
  const navigate = useNavigate();
  const [tutorial] = useState(() => createTutorial(store, navigate));
  useEffect(() => tutorial.start(), [tutorial]);
  const isAnswered = useShared(
    ({ usersReducer: { user } }) =>
      Boolean(user?.telemetryConsent) || windowBridge()?.telemetryMutedForTests === true,
  );
  const isNew = useShared(
    ({ usersReducer: { user } }) => Boolean(user?.id) && user?.resourcesTutorial !== true,
  );
  const isTour = useShared((state) => state.generalReducer.featureTourOpen);
  const mayShow = useDialogTurn('tutorial', isTour || (isNew && isAnswered));
  return (
    mayShow && (
      <TutorialContext value={tutorial}>
        <Suspense fallback={null}>
          <TutorialDialog />
        </Suspense>
      </TutorialContext>
    )
  );
};
