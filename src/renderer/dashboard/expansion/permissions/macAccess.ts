/** The header's switch on a Mac: it follows the Accessibility permission. */
import { appActions } from '#renderer/foundation/actions/appActions.ts';
import { ask, request, tell } from '#renderer/foundation/bridge.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import {
  claimLaunchA11yDenialReport,
  claimLaunchA11yUnreadableReport,
  clearA11yModalDeclined,
  isA11yModalSuppressed,
  markMacA11yEverGranted,
  rearmLaunchA11yDenialReport,
  wasA11yModalDeclined,
} from './macA11yFlags.ts';
import { createMacLaunchA11y } from './macLaunchA11y.ts';
import { isAccessibilityModalOpen, openAccessibilityModal } from './openAccessibilityModal.ts';

interface Switch {
  isOn(): boolean;
  isWanted(): boolean;
  turnOn(): void;
  /** The user's wish stays. */
  stopForNow(): void;
}

export const createMacAccess = (store: WindowStore, control: Switch) => {
  let wasGranted = false;
  let wasModalOpen = false;
  let isPolling = false;
  let isDisposed = false;

  const gate = createMacLaunchA11y({
    readTrust: () => request('queryAccessibilityTrust'),
    readHook: () => request('queryMacHookStatus'),
    userId: () => store.getState().usersReducer.user?.id,
    wantsOn: control.isWanted,
    watching: control.isOn,
    start: control.turnOn,
    a11yModalOpen: () => isAccessibilityModalOpen(store),
    explain: () => openAccessibilityModal(store),
    declined: () => wasA11yModalDeclined() || isA11yModalSuppressed(),
    resolveGate: () => void store.dispatch(appActions.setMacA11yGateResolved()),
    claimDenial: claimLaunchA11yDenialReport,
    rearmDenial: rearmLaunchA11yDenialReport,
    claimUnreadable: claimLaunchA11yUnreadableReport,
    track,
  });

  /** Null: macOS doesn't say. */
  const read = async (): Promise<boolean | null> => {
    const granted = await ask('queryAccessibilityTrust');
    return typeof granted === 'boolean' ? granted : null;
  };
  const noteGranted = () => {
    wasGranted = true;
    markMacA11yEverGranted();
  };
  const stop = () => {
    control.stopForNow();
    gate.technicalStop();
    openAccessibilityModal(store);
  };

  return {
    check: () => void gate.check(),
    dispose(): void {
      isDisposed = true;
      gate.dispose();
    },

    /** The user switches by hand. Answers whether expansion may come on. */
    async mayTurnOn(isStillMeant: () => boolean): Promise<boolean> {
      clearA11yModalDeclined();
      if ((await read()) !== false || !isStillMeant()) return isStillMeant();
      track('accessibility_denied', { source: 'toggle_watch' });
      openAccessibilityModal(store);
      return false;
    },
    cancel: gate.cancel,

    /** While expansion comes on. Answers whether it may go on. */
    async mayArm(): Promise<boolean> {
      const granted = await read();
      if (!control.isOn()) return false;
      if (granted) {
        noteGranted();
        clearA11yModalDeclined();
      } else if (granted === false) stop();
      return granted !== false;
    },

    async poll(): Promise<void> {
      // A slow answer must not pile up questions.
      if (isPolling) return;
      isPolling = true;
      const granted = await read();
      isPolling = false;
      if (granted === null || isDisposed) return;
      if (granted !== store.getState().generalReducer.macAccessibilityGranted) {
        void store.dispatch(appActions.setMacAccessibilityGranted(granted));
      }
      if (granted) {
        noteGranted();
        rearmLaunchA11yDenialReport();
      }
      if (granted || !control.isOn()) {
        gate.pollRead(granted);
        return;
      }
      tell('forceHideQuickAccessWindow');
      tell('forceHidePreviewWindow');
      void ask('closeQuickAccessHeader');
      track('accessibility_denied', {
        source: wasGranted ? 'revoked_while_active' : 'arm_attempt_without_grant',
      });
      stop();
    },

    /** To be called with each change of the store. */
    follow(): void {
      const isOpen = isAccessibilityModalOpen(store);
      if (wasModalOpen && !isOpen) gate.modalClosed();
      wasModalOpen = isOpen;
    },
  };
};
