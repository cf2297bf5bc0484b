import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

/** The library behind the dialog shows each snippet's folder. */
export interface FoldersManagementModalData {
  getResourceFolders?(): void;
  getResourcesData?(): void;
}

const EditFoldersManagementModal = lazyComponent(
  async () => (await import('./EditFoldersManagementModal.tsx')).EditFoldersManagementModal,
);

export const openFolders = (data: FoldersManagementModalData) =>
  toggleGlobalModal({ opened: true, component: EditFoldersManagementModal, data: { ...data } });

/** Brings the screen behind the dialog up to date. */
export const useRefreshLibrary = () => {
  const data = useShared((state) => state.modalReducer.data) as FoldersManagementModalData | undefined;
  return () => {
    data?.getResourceFolders?.();
    data?.getResourcesData?.();
  };
};
