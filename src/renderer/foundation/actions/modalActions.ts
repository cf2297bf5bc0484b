import { actionTypes } from '../actionTypes.ts';
import type { ModalState } from '../slices/modalReducer.ts';
import type { AppThunk } from '../store.ts';
import { setSnackbarMessage } from './setSnackbarMessage.ts';

/**
 * Opens a dialog by its component and inputs, or closes the open one. An opener that has to act after the
 * close awaits it: the answer comes once the state has changed.
 */
export const toggleGlobalModal =
  ({ opened, component, data, preventEscapeKeyDown }: ModalState): AppThunk<Promise<ModalState>> =>
  async (dispatch, getState) => {
    const { modalReducer, snackbarReducer } = getState();
    // What has just been done is old by now, and would lie over the dialog's buttons.
    if (opened && !modalReducer.opened && snackbarReducer.type === 'success')
      dispatch(setSnackbarMessage(null));
    const payload = { opened, component, data, preventEscapeKeyDown };
    dispatch({ type: actionTypes.TOGGLE_GLOBAL_MODAL, payload });
    return payload;
  };
