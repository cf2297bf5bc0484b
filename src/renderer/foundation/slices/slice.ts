import type { ActionType } from '../actionTypes.ts';

export interface AppAction {
  type: string;
  payload?: unknown;
}

/** Written as a method so that a case may name the payload that it expects. */
type Case<State> = { next(state: State, payload: unknown): State }['next'];

/** A pure slice from a table of cases; every other action leaves the very same state. */
export const slice = <State>(
  initial: State,
  cases: { [Type in ActionType]?: Case<State> } & { AI_REMOVE_RESPONSE?: Case<State> },
) => {
  const byType = new Map<string, Case<State>>(Object.entries(cases));
  return (state: State = initial, action: AppAction): State =>
    byType.get(action.type)?.(state, action.payload) ?? state;
};
