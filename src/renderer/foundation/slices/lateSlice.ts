import type { AppAction } from './slice.ts';

/** A slice whose code comes with the screens that need it. Until then it is null, and costs nothing. */
export const lateSlice = <State extends object>() => {
  let reducer: ((state: State | undefined, action: AppAction) => State) | null = null;
  return {
    reducer: (state: State | null = null, action: AppAction): State | null =>
      reducer ? reducer(state ?? undefined, action) : state,
    fill(code: NonNullable<typeof reducer>): void {
      reducer = code;
    },
  };
};
