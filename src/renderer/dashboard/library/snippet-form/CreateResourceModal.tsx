import { onboardingGuideStore } from '#renderer/dashboard/data/guideStore.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { authService } from '#renderer/foundation/authService.ts';
import { ask } from '#renderer/foundation/bridge.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SnippetForm } from './SnippetForm.tsx';
import { newDraft, type SnippetDraft } from './snippetDraft.ts';
import type { CreateResourceModalData } from './snippetFormData.ts';
import { useCreateSnippet } from './useCreateSnippet.ts';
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
  const { prefill, onboardingGuide, updateResourcesTable, onCreated } = data ?? {};
  const { teams, company, team = null } = data ?? {};

  const { save, notice } = useCreateSnippet();

  const create = async (draft: SnippetDraft) => {
    const made = await save(draft);
    if (!made || made === 'told') return made;
    return async () => {
      const isPersonal = !made.teamId && !made.companyId;
      if (onboardingGuide || (isPersonal && onboardingGuideStore.guideAwaitsSnippet(account?.id))) {
        const guided = onboardingGuide === true;
        void onboardingGuideStore.rememberGuideSnippet(account?.id, made, { guided });
      }
      track('resource_created', { type: draft.type, is_first: isFirstSnippet() });
      if (prefill?.minerHash) {
        track('phrase_snippetized', { via: 'modal', count: prefill.count ?? 0 });
        void ask('removeMinedPhrase', { hash: prefill.minerHash }).then(announcePhraseChange);
      }
      // The message speaks of a row that can be seen.
      await updateResourcesTable?.(made);
      onCreated?.(made);
      dispatch(setSnackbarMessage(t('manageResources.resourceAdded'), 'success'));
    };
  };

  return (
    <SnippetForm
      title={t('manageResources.createResourceTitle')}
      initial={{ ...newDraft(account, prefill ?? undefined), ...((teams || company) && { team }) }}
      {...(data && (teams || company) && { teamScope: data })}
      saveLabel={t('common.create')}
      isGuided={onboardingGuide}
      onSave={create}
      notice={notice}
    />
  );
};

export default CreateResourceModal;
