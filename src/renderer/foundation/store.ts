/** A window's store: named slices, and actions that may be functions. Stores of two windows never meet. */
import {
  combineReducers,
  configureStore,
  type Middleware,
  type Reducer,
  type ThunkDispatch,
} from '@reduxjs/toolkit';
import type { UserAccount } from './account.ts';
import { actionTypes } from './actionTypes.ts';
import { authService } from './authService.ts';
import { generalReducer } from './slices/generalReducer.ts';
import { modalReducer } from './slices/modalReducer.ts';
import { settings } from './slices/settings.ts';
import type { AppAction } from './slices/slice.ts';
import { snackbarReducer } from './slices/snackbarReducer.ts';
import { usersReducer } from './slices/usersReducer.ts';

/** What every window's store holds; code that serves all windows reads nothing else. */
export const sharedSlices = { settings, usersReducer, snackbarReducer, modalReducer, generalReducer };

type StateOf<Slices> = { [Name in keyof Slices]: Slices[Name] extends Reducer<infer State> ? State : never };

export type SharedState = StateOf<typeof sharedSlices>;
export type AppDispatch = ThunkDispatch<SharedState, unknown, AppAction>;
/** An asynchronous action: dispatching it answers what it returns. */
export type AppThunk<Result = Promise<void>> = (dispatch: AppDispatch, getState: () => SharedState) => Result;

/** Slices are pure, so what an action leaves in local storage for the other windows is written here. */
const storageEffects: Middleware = () => (next) => (action) => {
  const { type, payload } = action as AppAction;
  if (type === actionTypes.SET_LOCALE) {
    authService.setLocalStorageItem('locale', payload || 'en');
  } else if (type === actionTypes.LOGIN_SUCCESS) {
    const { user, accessToken, refresh_token } = payload as UserAccount & { user: UserAccount };
    authService.authenticate({ ...user, accessToken, refresh_token });
  }
  return next(action);
};

export const createWindowStore = <Slices extends typeof sharedSlices>(slices: Slices) =>
  configureStore({
    // Redux can't tell the state's type as long as the slices are a parameter.
    reducer: combineReducers(slices) as unknown as Reducer<StateOf<Slices>, AppAction>,
    // The modal slice holds components and callbacks, and the library's lists are long.
    middleware: (defaults) =>
      defaults({ serializableCheck: false, immutableCheck: false, actionCreatorCheck: false }).concat(
        storageEffects,
      ),
    devTools: false,
  });

export interface WindowStore<State = SharedState> {
  dispatch: AppDispatch;
  getState(): State;
  subscribe(listener: () => void): () => void;
}
