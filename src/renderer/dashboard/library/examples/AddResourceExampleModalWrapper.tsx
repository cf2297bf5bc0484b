import type { ResourceExample } from '#renderer/dashboard/data/exampleRecords.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { SnippetForm } from '../snippet-form/SnippetForm.tsx';
import { newDraft, type SnippetDraft } from '../snippet-form/snippetDraft.ts';
import { useCreateSnippet } from '../snippet-form/useCreateSnippet.ts';

/** Makes an example a snippet of the user's own: it only lacks an abbreviation. */
export const AddResourceExampleModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const account = useShared((state) => state.usersReducer.user);
  const { save, notice } = useCreateSnippet();
  const example = useShared((state) => state.modalReducer.data) as ResourceExample | undefined;
  if (!example?.name) return null;
  const { name, type, value, language, theme, tabSize } = example;

  const add = async (draft: SnippetDraft) => {
    const made = await save(draft);
    if (!made || made === 'told') return made;
    return () =>
      void dispatch(setSnackbarMessage(t('manageResources.thisResourceAddedToMyResources'), 'success'));
  };
  return (
    <SnippetForm
      key={example.id}
      title={t('resourceCenter.addResourceExampleTitle')}
      closeLabel={t('manageResources.createResourceExampleModalAria')}
      initial={{
        ...newDraft(account, { name, type, value }),
        ...(language && { language }),
        ...(theme && { theme }),
        ...(tabSize && { tabSize }),
      }}
      saveLabel={t('manageResources.addToMyResources')}
      isTaken
      onSave={add}
      notice={notice}
    />
  );
};
