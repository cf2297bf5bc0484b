/** Opens the dialog in which the user lets the program read the keyboards of a Wayland session. */

import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import type { AppThunk } from '#renderer/foundation/store.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { isDialogShown } from '#renderer/ui/turns.ts';
import { isInputSetupSuppressed } from './inputSetupState.ts';

const LinuxInputSetupModal = lazyComponent(async () => (await import('./LinuxInputSetupModal.tsx')).default);

export const openInputSetup = (data: { manual?: boolean } = {}) =>
  toggleGlobalModal({ opened: true, component: LinuxInputSetupModal, data });

/** Expansion was switched on in a session that doesn't let it hear a key. */
export const offerInputSetup = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const status = await ask('getInputAccessStatus');
  const { usersReducer, modalReducer } = getState();
  if (!status?.supported || !status.needed || status.ok) return;
  // The tutorial has a place of its own for the setup.
  if (usersReducer.user?.resourcesTutorial !== true || modalReducer.opened || isDialogShown()) return;
  if (isInputSetupSuppressed()) return;
  track('linux_input_setup_auto_opened', { source: 'arm_attempt_without_grant' });
  await dispatch(openInputSetup());
};
