import { type ReactNode, useEffect, useState } from 'react';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { getResourceData } from '#renderer/snippets/resourceActions.ts';
import type { Snippet } from '#renderer/snippets/snippetRecords.ts';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { ErrorState } from '#renderer/ui/ErrorState.tsx';
import Loader from '#renderer/ui/Loader.tsx';
import { useWindowKeys } from '#renderer/ui/useWindowKeys.ts';
import { copyHere } from './copyHere.ts';
import { FORM_WIDTH, SnippetForm } from './SnippetForm.tsx';
import { bodyOf, draftOf, type SnippetDraft } from './snippetDraft.ts';
import type { EditResourceModalData } from './snippetFormData.ts';
import { useSnippetChanges } from './useSnippetChanges.tsx';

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
  const changes = useSnippetChanges();

  const open = async () => {
    if (!resourceId) return null;
    const reply = await dispatch(getResourceData({ id: resourceId, background: true }));
    // The service may be away; what is typed can be saved once it is back.
    return reply?.data.data ?? copyHere(resourceId);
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
    const saved = await changes.save(draft, { ...row, held: [bodyOf(draftOf(row, account))] });
    if (!saved || saved === 'told') return saved;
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
      notice={changes.notice}
    />
  );
};

export default EditResourceModal;
