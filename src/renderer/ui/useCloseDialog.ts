import { useCallback, useEffect, useRef } from 'react';
import { toggleGlobalModal } from '../foundation/actions/modalActions.ts';
import { useAppDispatch } from '../foundation/storeHooks.ts';
import { unsavedForms } from './form/unsavedForms.ts';

/** Closes the dialog that the component stands in. Once that is gone another one may be open, which stays. */
export const useCloseDialog = (): (() => void) => {
  const dispatch = useAppDispatch();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return useCallback(() => {
    if (isShown.current) void dispatch(toggleGlobalModal({ opened: false }));
  }, [dispatch]);
};

/** The same for the user's own wish to close it, which may leave something unsaved. */
export const useLeaveDialog = (): (() => void) => {
  const close = useCloseDialog();
  return useCallback(() => unsavedForms.leaveDialog(close), [close]);
};
