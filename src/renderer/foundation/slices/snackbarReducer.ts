import { slice } from './slice.ts';

export type Severity = 'success' | 'error' | 'warning' | 'info';

/** Leads to a route, or runs an action that the snackbar knows by name. */
export interface SnackbarCall {
  label: string;
  to?: string;
  action?: string;
}

export interface SnackbarMessage {
  /** Several texts show one a line; without one no bar shows. */
  message: string | string[] | null;
  type?: Severity;
  cta?: SnackbarCall | null;
}

const initial: SnackbarMessage = { message: '' };

export const snackbarReducer = slice(initial, {
  SET_SNACKBAR_SUCCESS: (state, change: Partial<SnackbarMessage>) => ({ ...state, ...change }),
});
