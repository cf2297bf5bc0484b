import type { Id } from '#shared/records.ts';
import { slice } from './slice.ts';

export interface MaintenanceWindow {
  id: Id;
  status: 'scheduled' | 'active' | 'completed' | 'cancelled';
  scheduledStartAt: string;
  etaMinutes: number;
  message: string | null;
}

export interface MaintenanceState {
  window: MaintenanceWindow | null;
  /** The window whose banner the user has closed; another one shows again. */
  dismissedId: Id | null;
}

const initial: MaintenanceState = { window: null, dismissedId: null };

export const maintenanceReducer = slice(initial, {
  SET_MAINTENANCE_WINDOW: (state, window: MaintenanceWindow | null) =>
    window ? { window, dismissedId: state.dismissedId === window.id ? state.dismissedId : null } : initial,
  /** The end of another window is none of this one's. */
  CLEAR_MAINTENANCE_WINDOW: (state, ended?: { id?: Id }) =>
    ended?.id && state.window && state.window.id !== ended.id ? state : initial,
  DISMISS_MAINTENANCE_WINDOW: (state, payload?: { id?: Id }) =>
    payload?.id ? { ...state, dismissedId: payload.id } : state,
  UNDISMISS_MAINTENANCE_WINDOW: (state) => ({ ...state, dismissedId: null }),
});
