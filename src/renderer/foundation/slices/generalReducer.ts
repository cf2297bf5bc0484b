import type { Reply, Wrapped } from '../apiClient.ts';
import { slice } from './slice.ts';

/** A hotkey that the service's administrators offer to choose. */
export interface HotkeyTrigger {
  id: number;
  type: 'hotkey' | 'preview-resource-hotkey';
  name: string;
  hotkey: string;
  recommended: boolean;
  createdAt: string;
}

export interface GeneralState {
  /** The window's global loader shows. */
  loading: boolean;
  /** Expansion is switched on, as this window shows and drives it. */
  watchResources: boolean;
  /** Null when it can't be told. */
  macAccessibilityGranted: boolean | null;
  macA11yGateResolved: boolean;
  resourcesTutorialStep: number;
  resourcesTutorialMaxStep: number;
  featureTourOpen: boolean;
  triggers: HotkeyTrigger[] | undefined;
  triggersLoader: boolean;
}

const initial: GeneralState = {
  loading: true,
  watchResources: false,
  macAccessibilityGranted: null,
  macA11yGateResolved: false,
  resourcesTutorialStep: 0,
  resourcesTutorialMaxStep: 0,
  featureTourOpen: false,
  triggers: [],
  triggersLoader: false,
};

const goTo = (state: GeneralState, step: number): GeneralState => ({
  ...state,
  resourcesTutorialStep: step,
  resourcesTutorialMaxStep: Math.max(state.resourcesTutorialMaxStep, step),
});

export const generalReducer = slice(initial, {
  SET_GLOBAL_LOADER: (state, loading: boolean) => ({ ...state, loading }),
  TOGGLE_RESOURCES_WATCHER: (state, watchResources: boolean) => ({ ...state, watchResources }),
  SET_MAC_ACCESSIBILITY_GRANTED: (state, granted) => ({
    ...state,
    macAccessibilityGranted: typeof granted === 'boolean' ? granted : null,
  }),
  SET_MAC_A11Y_GATE_RESOLVED: (state, resolved) => ({ ...state, macA11yGateResolved: Boolean(resolved) }),

  TUTORIAL_CHANGE_NEXT_STEP: (state) => goTo(state, state.resourcesTutorialStep + 1),
  TUTORIAL_CHANGE_PREVIOUS_STEP: (state) =>
    state.resourcesTutorialStep > 0
      ? { ...state, resourcesTutorialStep: state.resourcesTutorialStep - 1 }
      : state,
  TUTORIAL_CHANGE_RESET_STEPS: (state) => ({
    ...state,
    resourcesTutorialStep: 1,
    resourcesTutorialMaxStep: 1,
  }),
  // Back to any step, on to any step reached before, and one further.
  TUTORIAL_SET_STEP: (state, payload) => {
    const step = Number(payload);
    const reachable = Math.max(state.resourcesTutorialMaxStep, state.resourcesTutorialStep + 1);
    return step <= reachable ? goTo(state, step) : state;
  },
  TUTORIAL_OPEN_FEATURE_TOUR: (state) => ({
    ...state,
    featureTourOpen: true,
    resourcesTutorialMaxStep: Number.MAX_SAFE_INTEGER,
  }),
  TUTORIAL_CLOSE_FEATURE_TOUR: (state) => ({
    ...state,
    featureTourOpen: false,
    resourcesTutorialStep: 0,
    resourcesTutorialMaxStep: 0,
  }),

  GET_TRIGGERS_REQUEST: (state, { triggersLoader }: GeneralState) => ({ ...state, triggersLoader }),
  GET_TRIGGERS_SUCCESS: (state, reply: Reply<Wrapped<HotkeyTrigger[]>> | null) => ({
    ...state,
    triggers: reply?.data?.data,
    triggersLoader: false,
  }),
  GET_TRIGGERS_ERROR: (state, { triggersLoader }: GeneralState) => ({ ...state, triggersLoader }),
});
