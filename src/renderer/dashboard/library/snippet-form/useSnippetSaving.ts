import { useEffect, useRef, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useWindowStore } from '#renderer/foundation/storeHooks.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useCloseDialog, useLeaveDialog } from '#renderer/ui/useCloseDialog.ts';
import { isKeyTooLong } from '#shared/snippet/triggerRules.ts';
import { type FolderChoice, isSameSnippet, type SnippetDraft } from './snippetDraft.ts';
import { snippetErrors } from './snippetErrors.ts';

/**
 * What follows once the form has closed; nothing when it stays open, and "told" when the notice above the fields says
 * why.
 */
export type SaveOutcome = (() => void) | 'told' | undefined;

interface Needs {
  initial: SnippetDraft;
  savedKey: string | undefined;
  onSave(draft: SnippetDraft): Promise<SaveOutcome>;
  /** Makes the folder whose name is still being typed. Nothing when it could not be made. */
  finishFolder(): Promise<FolderChoice | null | undefined> | undefined;
  showFault(): void;
  /** For the question before unsaved changes are lost. */
  message: string;
}

/** A snippet from its first letter until the service has it: nothing that was typed gets lost on the way. */
export const useSnippetSaving = ({ initial, savedKey, onSave, finishFolder, showFault, message }: Needs) => {
  const dispatch = useAppDispatch();
  const store = useWindowStore();
  const [draft, setDraft] = useState(initial);
  const [edited, setEdited] = useState(false);
  const [tried, setTried] = useState(false);
  const [saving, setSaving] = useState(false);
  /** Why the last try to save has failed. */
  const [failure, setFailure] = useState<string | null>(null);
  const isShown = useRef(false);
  const latest = useRef(draft);
  latest.current = draft;
  const saved = savedKey === undefined ? undefined : initial;
  const errors = snippetErrors(draft, saved);
  const isBlocked = isKeyTooLong(draft.key, savedKey);

  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  const close = useCloseDialog();
  const leave = useLeaveDialog();

  /** Until the service has what the form shows: whoever has typed on meanwhile wants that kept, too. */
  const send = async (): Promise<SaveOutcome> => {
    // A team's snippets lie in no folder.
    const folder = draft.team === undefined ? await finishFolder() : null;
    if (folder === undefined) return undefined;
    const sent = { ...latest.current, folder };
    const follow = await onSave(sent);
    const now = { ...latest.current, folder };
    if (typeof follow !== 'function' || !isShown.current || isSameSnippet(now, sent)) return follow;
    return Object.keys(snippetErrors(now, saved)).length ? undefined : send();
  };

  /** Beside the button that was pressed, in place of the window's message, which goes away by itself. */
  const tellFailure = () => {
    const { message, type } = store.getState().snackbarReducer;
    const reason = type === 'error' && message?.length ? [message].flat().join(' ') : '';
    if (reason) dispatch(setSnackbarMessage(null));
    setFailure(reason);
  };

  const save = async (): Promise<boolean> => {
    setTried(true);
    if (saving || isBlocked) return false;
    if (Object.keys(errors).length) {
      showFault();
      return false;
    }
    setSaving(true);
    setFailure(null);
    // An older message of the window would pass for the reason.
    dispatch(setSnackbarMessage(null));
    const follow = await send();
    setSaving(false);
    if (follow === 'told') return false;
    if (!follow) {
      if (isShown.current) tellFailure();
      return false;
    }
    // Closed while the service was slow, it may have made room for another form.
    close();
    setTimeout(follow, 0);
    return true;
  };
  const guard = useLeaveGuard(edited, { message, save: () => void save().then(guard.noteSaved) });

  return {
    draft,
    edited,
    errors,
    tried,
    saving,
    isBlocked,
    failure,
    change(next: Partial<SnippetDraft>) {
      setEdited(true);
      setDraft((before) => ({ ...before, ...next }));
    },
    setValue(value: string) {
      setDraft((before) => ({ ...before, values: { ...before.values, [draft.type]: value } }));
      setEdited(true);
    },
    /** Fills in what the user has not chosen: the form still closes without a question. */
    propose: setDraft,
    save,
    askToClose: leave,
  };
};
