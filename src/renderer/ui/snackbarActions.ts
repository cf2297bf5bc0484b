/** What a snackbar's button can do besides opening a screen, by the name that its message carries. */
import { setSnackbarMessage } from '../foundation/actions/setSnackbarMessage.ts';
import { ask, request } from '../foundation/bridge.ts';
import type { SnackbarCall } from '../foundation/slices/snackbarReducer.ts';
import type { AppThunk } from '../foundation/store.ts';
import { tDirect } from '../foundation/translation.tsx';
import { restartAsAdmin, restartOutcomeKey } from './restartAsAdmin.ts';

export const OFF_REMINDER_STOP_ACTION = 'off-reminder-stop';
/** Fired at the window: the user no longer wants to be reminded that expansion is off. */
export const OFF_REMINDER_STOP_EVENT = 'zq:off-reminder-stop';

const restartElevated: AppThunk = async (dispatch) => {
  const key = restartOutcomeKey(await restartAsAdmin());
  if (key) dispatch(setSnackbarMessage(tDirect(key), 'warning'));
};

const relaunchForHook: AppThunk = async (dispatch) => {
  try {
    if (await request('relaunchMacHook')) return;
  } catch {
    return;
  }
  dispatch(setSnackbarMessage(tDirect('triggers.macHookRestartFailed'), 'warning'));
};

const ACTIONS = new Map<string, AppThunk>([
  ['restart-as-admin', restartElevated],
  ['open-mac-accessibility', async () => void (await ask('openAccessibilityMenu'))],
  [OFF_REMINDER_STOP_ACTION, async () => void window.dispatchEvent(new Event(OFF_REMINDER_STOP_EVENT))],
  ['mac-hook-relaunch', relaunchForHook],
]);

export const runSnackbarCall =
  ({ action = '', to }: SnackbarCall): AppThunk =>
  async (dispatch) => {
    const run = ACTIONS.get(action);
    if (run) await dispatch(run);
    else if (to) window.location.hash = `#${to}`;
  };

/** Takes back a message by what its button does; any other message stays. */
export const clearSnackbarForAction =
  (action: string): AppThunk =>
  async (dispatch, getState) => {
    if (getState().snackbarReducer.cta?.action === action) dispatch(setSnackbarMessage(null));
  };
