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
import { changesBetween } from '#shared/changesBetween.ts';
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

  /** What the last save has sent: whoever types on while it runs saves once more. */
  const saved = useRef<object | null>(null);

  const read = async ({ background = false } = {}): Promise<Snippet | null> => {
    const reply = resourceId ? await dispatch(getResourceData({ id: resourceId, background })) : undefined;
    return reply?.data.data ?? null;
  };
  const open = async () => {
    const found = await read({ background: true });
    // The service may be away; what is typed can be saved once it is back.
    return found ?? (resourceId ? copyHere(resourceId) : null);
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
    const body = bodyOf(draft);
    const known = seen.current ?? row;
    const reply = await dispatch(
      editResource({
        // The rest may have been changed elsewhere, the folder for example.
        ...changesBetween(saved.current ?? bodyOf(draftOf(row, account)), body),
        id: row.id,
        alreadySavedKeyIdentifier: known.key,
        expectedUpdatedAt: known.updatedAt,
      }),
    );
    if (!reply) return undefined;
    if ('versionConflict' in reply) {
      seen.current = await read();
      setNewer(seen.current);
      // Else the form shows what is newer, and says what to do.
      if (!seen.current)
        dispatch(setSnackbarMessage(t('manageResources.resourceModifiedByAnotherUser'), 'error'));
      return 'told';
    }
    seen.current = reply.data.data;
    saved.current = body;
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
      notice={newer && <ConflictNotice key={newer.updatedAt} newer={newer} />}
    />
  );
};

export default EditResourceModal;
