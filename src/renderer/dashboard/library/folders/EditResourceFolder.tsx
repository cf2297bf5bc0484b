import { useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { editResourceFolder } from '#renderer/snippets/resourceFolderActions.ts';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { FolderNameForm } from './FolderNameForm.tsx';
import { ResourcesByFolder } from './ResourcesByFolder.tsx';

export const EditResourceFolder = ({ folder, onSaved }: { folder: ResourceFolder; onSaved(): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [busy, setBusy] = useState(false);
  const [ask, dialog] = useConfirm();

  const rename = async (name: string) => {
    setBusy(true);
    const reply = await dispatch(
      editResourceFolder({ id: folder.id, user_id: userId ?? folder.user_id, name }),
    );
    setBusy(false);
    return reply;
  };
  return (
    <div className="EditResourceFolderWrapper">
      <FolderNameForm
        className="rename"
        name={folder.name}
        onSubmit={(name) =>
          ask({
            title: `\u2139\ufe0f ${t('manageResources.updateFolderNameConfirm')}`,
            run: () => rename(name),
            after: () => {
              onSaved();
              dispatch(setSnackbarMessage(t('resourceCenter.snippetFolderSaved'), 'success'));
            },
          })
        }
      >
        {() => (
          <AppButton type="submit" className="main-btn-primary" busy={busy}>
            {t('manageResources.updateFolderName')}
          </AppButton>
        )}
      </FolderNameForm>
      {dialog}
      <ResourcesByFolder folder={folder} />
    </div>
  );
};
