import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { DeletedResourcesModalData } from './DeletedResourcesModal.tsx';

const DeletedResourcesModal = lazyComponent(
  async () => (await import('./DeletedResourcesModal.tsx')).DeletedResourcesModal,
);

export const openTrash = (data: DeletedResourcesModalData = {}) =>
  toggleGlobalModal({ opened: true, component: DeletedResourcesModal, data: { ...data } });
