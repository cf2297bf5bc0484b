import { useEffect, useRef, useState } from 'react';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { listen, tell } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useWindowStore } from '#renderer/foundation/storeHooks.ts';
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
}

/** A snippet from its first letter until the service has it: nothing that was typed gets lost on the way. */
export const useSnippetSaving = ({ initial, savedKey, onSave, finishFolder, showFault }: Needs) => {
  const dispatch = useAppDispatch();
  const store = useWindowStore();
  const [draft, setDraft] = useState(initial);
  const [edited, setEdited] = useState(false);
  const [tried, setTried] = useState(false);
  const [saving, setSaving] = useState(false);
  /** Why the last try to save has failed. */
  const [failure, setFailure] = useState<string | null>(null);
  const [closing, setClosing] = useState(false);
  /** The whole program is to end once the form has its answer. */
  const quits = useRef(false);
  const isShown = useRef(false);
  const latest = useRef(draft);
  latest.current = draft;
  const errors = snippetErrors(draft, savedKey);
  const isBlocked = isKeyTooLong(draft.key, savedKey);

  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);

  useEffect(() => {
    if (!edited) return undefined;
    tell('noteUnsavedForm', true);
    const end = listen('QuitHeld', () => {
      quits.current = true;
      setClosing(true);
    });
    return () => {
      end();
      tell('noteUnsavedForm', false);
    };
  }, [edited]);

  const close = () => void dispatch(toggleGlobalModal({ opened: false }));

  /** Until the service has what the form shows: whoever has typed on meanwhile wants that kept, too. */
  const send = async (): Promise<SaveOutcome> => {
    // A team's snippets lie in no folder.
    const folder = draft.team === undefined ? await finishFolder() : null;
    if (folder === undefined) return undefined;
    const sent = { ...latest.current, folder };
    const follow = await onSave(sent);
    const now = { ...latest.current, folder };
    if (typeof follow !== 'function' || !isShown.current || isSameSnippet(now, sent)) return follow;
    return Object.keys(snippetErrors(now, savedKey)).length ? undefined : send();
  };

  /** Beside the button that was pressed, in place of the window's message, which goes away by itself. */
  const tellFailure = () => {
    const { message, type } = store.getState().snackbarReducer;
    const reason = type === 'error' && message?.length ? [message].flat().join(' ') : '';
    if (reason) dispatch(setSnackbarMessage(null));
    setFailure(reason);
  };

  const save = async () => {
    setTried(true);
    if (saving || isBlocked) return;
    if (Object.keys(errors).length) {
      showFault();
      return;
    }
    setSaving(true);
    setFailure(null);
    // An older message of the window would pass for the reason.
    dispatch(setSnackbarMessage(null));
    const follow = await send();
    setSaving(false);
    if (follow === 'told') return;
    if (!follow) {
      if (isShown.current) tellFailure();
      return;
    }
    // Closed while the service was slow, it may have made room for another form.
    if (isShown.current) close();
    setTimeout(follow, 0);
    if (quits.current) tell('quitAfterForm');
  };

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
    askToClose: () => (edited ? setClosing(true) : close()),
    /** The question before unsaved changes are lost. */
    question: {
      open: closing,
      onStay() {
        quits.current = false;
        setClosing(false);
      },
      onDiscard() {
        close();
        if (quits.current) tell('quitAfterForm');
      },
      onSave() {
        setClosing(false);
        void save();
      },
    },
  };
};
