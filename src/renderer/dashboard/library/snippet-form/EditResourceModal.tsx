import { type ReactNode, useEffect, useRef, useState } from 'react';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { editResource, getResourceData, restoreResource } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { useWindowKeys } from '#renderer/ui/useWindowKeys.ts';
import { ConflictNotice } from './ConflictNotice.tsx';
import { copyHere } from './copyHere.ts';
import { FORM_WIDTH, SnippetForm } from './SnippetForm.tsx';
import { bodyOf, draftOf, type SnippetDraft } from './snippetDraft.ts';
import type { EditResourceModalData } from './snippetFormData.ts';

/** What stands in the form's place until the snippet is loaded. It closes as the form does. */
const BeforeForm = ({ children }: { children: ReactNode }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const leave = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') void dispatch(toggleGlobalModal({ opened: false }));
  };
  useWindowKeys(leave, { first: true });
  return (
    <DialogFrame title={t('manageResources.editResourceTitle')} width={FORM_WIDTH}>
      {children}
    </DialogFrame>
  );
};

const EditResourceModal = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const data = useShared((state) => state.modalReducer.data) as EditResourceModalData | undefined;
  const { resourceId, updateResourcesTable } = data ?? {};
  /** The row as the form was opened on it; null when it could not be read. */
  const [row, setRow] = useState<Snippet | null>();
  /** What somebody else has saved meanwhile. */
  const [newer, setNewer] = useState<Snippet | null>(null);
  /** The version that the next save replaces, once it is no longer that of `row`. */
  const seen = useRef<Snippet | null>(null);

  /** The form was opened on this computer's copy, while the service was away. */
  const isCopy = useRef(false);

  const read = async ({ background = false } = {}): Promise<Snippet | null> => {
    const reply = resourceId ? await dispatch(getResourceData({ id: resourceId, background })) : undefined;
    return reply?.data.data ?? null;
  };
  const open = async () => {
    const found = await read({ background: true });
    const copy = found || !resourceId ? null : await copyHere(resourceId);
    isCopy.current = copy !== null;
    return found ?? copy;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each snippet
  useEffect(() => {
    let isShown = true;
    void open().then((found) => isShown && setRow(found));
    return () => {
      isShown = false;
    };
  }, [resourceId]);

  const save = async (draft: SnippetDraft) => {
    if (!row) return undefined;
    const { variableChoices, ...body } = bodyOf(draft);
    if (isCopy.current) {
      const current = await read();
      if (!current) return undefined;
      isCopy.current = false;
      seen.current = current;
      if (current.updatedAt !== row.updatedAt) {
        setNewer(current);
        return 'told';
      }
      // This computer's copy doesn't know the folder.
      body.resource_folders_ids ??= current.resource_folders_ids;
    }
    const known = seen.current ?? row;
    const reply = await dispatch(
      editResource({
        ...body,
        id: row.id,
        ...((known.variableChoices?.length || variableChoices) && { variableChoices }),
        alreadySavedKeyIdentifier: known.key,
        expectedUpdatedAt: known.updatedAt,
      }),
    );
    if (!reply) return undefined;
    if ('versionConflict' in reply) {
      dispatch(setSnackbarMessage(t('manageResources.resourceModifiedByAnotherUser'), 'error'));
      seen.current = await read();
      setNewer(seen.current);
      return 'told';
    }
    seen.current = reply.data.data;
    // Deleted elsewhere meanwhile: whoever saves it wants to have it.
    if (reply.data.data.destroyTime && !(await dispatch(restoreResource(row)))) return undefined;
    return () => {
      track('resource_edited', { type: draft.type });
      updateResourcesTable?.();
      dispatch(setSnackbarMessage(t('manageResources.resourceUpdated'), 'success'));
    };
  };

  if (!row) {
    const retry = () => {
      setRow(undefined);
      void open().then(setRow);
    };
    return <BeforeForm>{row === null ? <ErrorState onRetry={retry} /> : <Loader />}</BeforeForm>;
  }
  return (
    <SnippetForm
      key={row.id}
      title={t('manageResources.editResourceTitle')}
      closeLabel={t('common.closeEditSnippetModalAria')}
      initial={draftOf(row, account)}
      saved={row}
      saveLabel={t('common.save')}
      onSave={save}
      notice={newer && <ConflictNotice newer={newer} />}
    />
  );
};

export default EditResourceModal;
