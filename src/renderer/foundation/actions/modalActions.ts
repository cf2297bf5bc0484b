import { actionTypes } from '../actionTypes.ts';
import type { ModalState } from '../slices/modalReducer.ts';
import type { AppThunk } from '../store.ts';

/**
 * Opens a dialog by its component and inputs, or closes the open one. An opener that has to act after the
 * close awaits it: the answer comes once the state has changed.
 */
export const toggleGlobalModal =
  ({ opened, component, data, preventEscapeKeyDown }: ModalState): AppThunk<Promise<ModalState>> =>
  async (dispatch) => {
    const payload = { opened, component, data, preventEscapeKeyDown };
    dispatch({ type: actionTypes.TOGGLE_GLOBAL_MODAL, payload });
    return payload;
  };
