import { useTranslate } from '#renderer/foundation/translation.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { FoldersManagementTable } from './FoldersManagementTable.tsx';

export const EditFoldersManagementModal = () => {
  const t = useTranslate();
  return (
    <DialogFrame
      title={t('manageResources.foldersManagement')}
      closeLabel={t('manageResources.closeFoldersModalAria')}
      width={1100}
    >
      <FoldersManagementTable />
    </DialogFrame>
  );
};
