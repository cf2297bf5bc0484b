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

type Flag<State> = { [Name in keyof State]: State[Name] extends boolean ? Name : never }[keyof State];
type Family = ActionType extends infer Type ? (Type extends `${infer Name}_REQUEST` ? Name : never) : never;

type RequestCases<State, Name extends string> = Record<
  `${Name}_${'REQUEST' | 'SUCCESS' | 'ERROR'}`,
  Case<State>
>;

/**
 * The three cases of one request to the server: while it runs `flag` is up, and its answer is taken over by
 * `take`. Called once for the state, then for each request.
 */
export const requestCases =
  <State>() =>
  <Name extends Family, Payload = unknown>(
    family: Name,
    flag: Flag<State>,
    take: (state: State, payload: Payload) => Partial<State> = () => ({}),
  ) =>
    ({
      [`${family}_REQUEST`]: (state: State) => ({ ...state, [flag]: true }),
      [`${family}_SUCCESS`]: (state: State, payload: Payload) => ({
        ...state,
        ...take(state, payload),
        [flag]: false,
      }),
      [`${family}_ERROR`]: (state: State) => ({ ...state, [flag]: false }),
    }) as RequestCases<State, Name>;
