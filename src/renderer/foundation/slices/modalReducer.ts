import type { ComponentType } from 'react';
import { slice } from './slice.ts';

/** The window's one dialog. It reads its inputs, values and callbacks, from `data`. */
export interface ModalState {
  opened: boolean;
  /** Usually loaded lazily; rendered without properties. */
  component?: ComponentType | Record<string, never>;
  data?: Record<string, unknown>;
  preventEscapeKeyDown?: boolean;
}

const initial: ModalState = { opened: false, component: {}, data: {} };

export const modalReducer = slice(initial, {
  TOGGLE_GLOBAL_MODAL: (state, change: Partial<ModalState>) => ({ ...state, ...change }),
});
