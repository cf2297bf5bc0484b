import { useContext, useEffect, useRef, useState } from 'react';
import { UNSAFE_NavigationContext } from 'react-router';

/** Asks before a form on a screen of its own is left with unsaved changes, by whatever leads elsewhere. */
export const useLeaveGuard = (isDirty: boolean, save: () => void) => {
  const { navigator } = useContext(UNSAFE_NavigationContext);
  const [asks, setAsks] = useState(false);
  const leave = useRef<(() => void) | null>(null);

  useEffect(() => {
    if (!isDirty) return undefined;
    // The router's own blocker needs a table of all routes, which the program's screens don't have.
    const { push, replace } = navigator;
    const hold =
      (go: typeof push): typeof push =>
      (...to) => {
        leave.current = () => go(...to);
        setAsks(true);
      };
    Object.assign(navigator, { push: hold(push), replace: hold(replace) });
    return () => void Object.assign(navigator, { push, replace });
  }, [isDirty, navigator]);

  const goOn = () => {
    leave.current?.();
    leave.current = null;
  };
  return {
    /** To be told of each try to save. */
    noteSaved(saved: boolean) {
      if (saved) goOn();
      leave.current = null;
    },
    /** For `UnsavedChangesDialog`. */
    question: {
      open: asks,
      onStay() {
        leave.current = null;
        setAsks(false);
      },
      onDiscard: goOn,
      onSave() {
        setAsks(false);
        save();
      },
    },
  };
};
