import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { FoldersManagementModalData } from './useFolderTable.ts';

const EditFoldersManagementModal = lazyComponent(
  async () => (await import('./EditFoldersManagementModal.tsx')).EditFoldersManagementModal,
);

export const openFolders = (data: FoldersManagementModalData) =>
  toggleGlobalModal({ opened: true, component: EditFoldersManagementModal, data: { ...data } });
