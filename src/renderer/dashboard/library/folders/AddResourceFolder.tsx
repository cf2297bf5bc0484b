import { useState } from 'react';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { addResourceFolder } from '#renderer/snippets/resourceFolderActions.ts';
import AppButton from '#renderer/ui/AppButton.tsx';
import { FolderNameForm } from './FolderNameForm.tsx';

interface Props {
  onSaved(): void;
  onCancel(): void;
}

export const AddResourceFolder = ({ onSaved, onCancel }: Props) => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const userId = useShared((state) => state.usersReducer.user?.id);
  const [busy, setBusy] = useState(false);

  const add = async (name: string) => {
    if (busy || userId == null) return;
    setBusy(true);
    const reply = await dispatch(addResourceFolder({ user_id: userId, name }));
    setBusy(false);
    if (reply) onSaved();
  };
  return (
    <FolderNameForm className="AddResourceFolderWrapper" name="" onSubmit={(name) => void add(name)}>
      {() => (
        <>
          <AppButton type="submit" className="main-btn-primary" busy={busy}>
            {t('common.add')}
          </AppButton>
          <AppButton className="main-btn-secondary" onClick={onCancel}>
            {t('common.cancel')}
          </AppButton>
        </>
      )}
    </FolderNameForm>
  );
};
