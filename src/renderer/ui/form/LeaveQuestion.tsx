import { useContext, useEffect, useRef, useSyncExternalStore } from 'react';
import { UNSAFE_NavigationContext, useLocation, useNavigationType } from 'react-router';
import { listen, tell } from '../../foundation/bridge.ts';
import { UnsavedChangesDialog } from '../UnsavedChangesDialog.tsx';
import { heldHistory } from './heldHistory.ts';
import { type UnsavedForm, unsavedForms } from './unsavedForms.ts';

/** The window's one question before unsaved text is lost, and those who have to wait for its answer. */
export const LeaveQuestion = () => {
  const { navigator } = useContext(UNSAFE_NavigationContext);
  const question = useSyncExternalStore(unsavedForms.subscribe, unsavedForms.question);
  // Its words stay while it fades away.
  const shown = useRef<Pick<UnsavedForm, 'message' | 'saveLabel' | 'save'>>({});
  if (question) {
    const { message, saveLabel, save } = question.form;
    shown.current = { message, saveLabel, save };
  }
  const { message, saveLabel, save } = shown.current;

  useEffect(() => {
    // The router's own blocker needs a table of all routes, which the program's screens don't have.
    const { push, replace } = navigator;
    const hold =
      (go: typeof push): typeof push =>
      (...to) =>
        unsavedForms.leave(() => go(...to));
    Object.assign(navigator, { push: hold(push), replace: hold(replace) });
    return () => void Object.assign(navigator, { push, replace });
  }, [navigator]);
  const { key, pathname, search } = useLocation();
  const how = useNavigationType();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the router has just gone to another place
  useEffect(() => heldHistory.arrived(how), [key, pathname, search]);
  useEffect(() => listen('QuitHeld', () => unsavedForms.leave(() => tell('quitAfterForm'))), []);

  return (
    <UnsavedChangesDialog
      open={question !== null && !question.isSaving}
      {...(message && { message })}
      {...(saveLabel && { saveLabel })}
      onStay={unsavedForms.stay}
      onDiscard={unsavedForms.discard}
      {...(save && { onSave: unsavedForms.save })}
    />
  );
};
