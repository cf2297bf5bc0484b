import type { AppDispatch, AppThunk } from '#renderer/foundation/store.ts';

/** Keeps a late answer out of the store; the caller gets it all the same. */
export const reportWhile =
  <Result>(isCurrent: () => boolean, action: AppThunk<Result>): AppThunk<Result> =>
  (dispatch, getState) =>
    action(
      ((report: Parameters<AppDispatch>[0]) => (isCurrent() ? dispatch(report) : report)) as AppDispatch,
      getState,
    );
