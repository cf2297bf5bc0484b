import type { Id } from '#shared/records.ts';
import { actionTypes } from '../../foundation/actionTypes.ts';
import { apiClient } from '../../foundation/apiClient.ts';
import type { MaintenanceWindow } from '../../foundation/slices/maintenanceReducer.ts';
import type { AppThunk } from '../../foundation/store.ts';

export const setMaintenanceWindow = (window?: MaintenanceWindow | null) => ({
  type: actionTypes.SET_MAINTENANCE_WINDOW,
  payload: window ?? null,
});
export const clearMaintenanceWindow = () => ({ type: actionTypes.CLEAR_MAINTENANCE_WINDOW });
export const dismissMaintenanceWindow = (id: Id) => ({
  type: actionTypes.DISMISS_MAINTENANCE_WINDOW,
  payload: { id },
});
export const undismissMaintenanceWindow = () => ({ type: actionTypes.UNDISMISS_MAINTENANCE_WINDOW });

/** Clears a window that the server knows no more; stores none. Nothing, when the server can't be asked. */
export const fetchCurrentMaintenanceWindow =
  (): AppThunk<Promise<MaintenanceWindow | null | undefined>> => async (dispatch) => {
    try {
      const { data } = await apiClient.get<{ window?: MaintenanceWindow | null }>(
        '/secured/maintenance-window/current',
        undefined,
        { background: true },
      );
      const window = data.window ?? null;
      if (window && window.status !== 'completed' && window.status !== 'cancelled') return window;
      dispatch(clearMaintenanceWindow());
      return null;
    } catch {
      return undefined;
    }
  };
