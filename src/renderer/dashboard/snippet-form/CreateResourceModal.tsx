import { useRef, useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { addResource, editResource } from '#renderer/snippets/resourceActions.ts';
import { SnippetForm } from './SnippetForm.tsx';
import { bodyOf, newDraft, type SnippetDraft } from './snippetDraft.ts';
import type { CreateResourceModalData } from './snippetFormData.ts';
import { announcePhraseChange } from './usePhraseDigest.ts';

const isFirstSnippet = (): boolean => {
  const isFirst = !authService.getLocalStorageItem('resourceCreatedOnce');
  authService.setLocalStorageItem('resourceCreatedOnce', 'true');
  return isFirst;
};

const CreateResourceModal = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const data = useShared((state) => state.modalReducer.data) as CreateResourceModalData | undefined;
  const { prefill, updateResourcesTable, onCreated } = data ?? {};

  const [formId] = useState(() => crypto.randomUUID());
  const tries = useRef(-1);

  const create = async (draft: SnippetDraft) => {
    if (!account?.id) return undefined;
    tries.current += 1;
    const body = bodyOf(draft);
    const reply = await dispatch(addResource({ user_id: account.id, ...body }, formId));
    if (!reply) return undefined;
    const made = reply.data.data;
    // Made by an earlier try whose answer got lost, before the text was changed once more.
    if (
      tries.current > 0 &&
      (made.value !== body.value || made.key !== body.key || made.name !== body.name)
    ) {
      const known = { alreadySavedKeyIdentifier: made.key, expectedUpdatedAt: made.updatedAt };
      if (!(await dispatch(editResource({ ...body, id: made.id, ...known })))) return undefined;
    }
    track('resource_created', { type: draft.type, is_first: isFirstSnippet() });
    if (prefill?.minerHash) {
      track('phrase_snippetized', { via: 'modal', count: prefill.count ?? 0 });
      void ask('removeMinedPhrase', { hash: prefill.minerHash }).then(announcePhraseChange);
    }
    return async () => {
      // The message speaks of a row that can be seen.
      await updateResourcesTable?.(reply.data.data);
      onCreated?.(reply.data.data);
      dispatch(setSnackbarMessage(t('manageResources.resourceAdded'), 'success'));
    };
  };

  return (
    <SnippetForm
      title={t('manageResources.createResourceTitle')}
      initial={newDraft(account, prefill ?? undefined)}
      saveLabel={t('common.create')}
      onSave={create}
    />
  );
};

export default CreateResourceModal;
