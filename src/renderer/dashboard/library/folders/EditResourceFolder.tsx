import { useState } from 'react';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { useAppDispatch } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { editResourceFolder } from '#renderer/snippets/resourceFolderActions.ts';
import type { ResourceFolder } from '#renderer/snippets/snippetRecords.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { FolderNameForm } from './FolderNameForm.tsx';
import { ResourcesByFolder } from './ResourcesByFolder.tsx';

export const EditResourceFolder = ({ folder, onSaved }: { folder: ResourceFolder; onSaved(): void }) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const [isWriting, setWriting] = useState(false);
  const version = useVersion(folder, isWriting);
  const [busy, setBusy] = useState(false);
  const [ask, dialog] = useConfirm();

  const rename = async (name: string) => {
    setBusy(true);
    const reply = await version.save((seen) =>
      dispatch(editResourceFolder({ id: folder.id, name, ...seen })),
    );
    setBusy(false);
    return reply;
  };
  return (
    <div className="EditResourceFolderWrapper">
      {version.newer && <NewerFields newer={version.newer} values={{ name: '' }} />}
      <FolderNameForm
        className="rename"
        name={folder.name}
        onWriting={setWriting}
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
