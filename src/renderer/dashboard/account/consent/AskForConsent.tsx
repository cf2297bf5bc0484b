import { windowBridge } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { useDialogTurn } from '#renderer/ui/turns.ts';
import { ConsentModal } from './ConsentModal.tsx';

/** A run for tests tells nobody anything, so there is nothing to ask. */
const isMuted = () => windowBridge()?.telemetryMutedForTests === true;

export const AskForConsent = () => {
  const isOpen = useShared(({ usersReducer: { user } }) => Boolean(user?.id) && !user?.telemetryConsent);
  const mayShow = useDialogTurn('consent', isOpen && !isMuted());
  return mayShow && <ConsentModal />;
};
