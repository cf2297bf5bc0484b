import { actionTypes } from '../actionTypes.ts';
import type { AppAction } from '../slices/slice.ts';
import type { Severity, SnackbarCall } from '../slices/snackbarReducer.ts';

/** Shows an already translated text in the window's one snackbar; null closes it. */
export const setSnackbarMessage = (
  message: string | null,
  type?: Severity,
  cta: SnackbarCall | null = null,
): AppAction => ({ type: actionTypes.SET_SNACKBAR_SUCCESS, payload: { message, type, cta } });
