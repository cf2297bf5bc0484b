/** The window's general flags; each answers once its change is in the store. */
import { type ActionType, actionTypes } from '../actionTypes.ts';
import { apiClient, type Query, type Wrapped } from '../apiClient.ts';
import { serverAction } from '../serverAction.ts';
import type { HotkeyTrigger } from '../slices/generalReducer.ts';
import type { AppThunk } from '../store.ts';

const put =
  (type: ActionType, payload?: unknown): AppThunk =>
  async (dispatch) => {
    dispatch({ type, payload });
  };

export const appActions = {
  setGlobalLoader: (on: boolean) => put(actionTypes.SET_GLOBAL_LOADER, on),
  toggleResourcesWatcher: (on: boolean) => put(actionTypes.TOGGLE_RESOURCES_WATCHER, on),
  setMacAccessibilityGranted: (granted: boolean | null) =>
    put(actionTypes.SET_MAC_ACCESSIBILITY_GRANTED, granted),
  setMacA11yGateResolved: (resolved = true) => put(actionTypes.SET_MAC_A11Y_GATE_RESOLVED, resolved),
  tutorialSetStep: (step: number) => put(actionTypes.TUTORIAL_SET_STEP, step),
  tutorialNextStep: () => put(actionTypes.TUTORIAL_CHANGE_NEXT_STEP),
  tutorialPreviousStep: () => put(actionTypes.TUTORIAL_CHANGE_PREVIOUS_STEP),
  tutoriaResetSteps: () => put(actionTypes.TUTORIAL_CHANGE_RESET_STEPS),
  openFeatureTour: () => put(actionTypes.TUTORIAL_OPEN_FEATURE_TOUR),
  closeFeatureTour: () => put(actionTypes.TUTORIAL_CLOSE_FEATURE_TOUR),

  getTriggers: serverAction(
    'GET_TRIGGERS',
    (query: Query) => apiClient.get<Wrapped<HotkeyTrigger[]>>('/secured/triggers', query),
    { loading: 'triggersLoader' },
  ),
};
