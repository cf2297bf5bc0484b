import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import type { SnippetScope } from '#renderer/snippets/snippetRecords.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

export interface DeletedResourcesModalData extends SnippetScope {
  /** After a restoration: the library behind the dialog is out of date. */
  updateResourcesTable?(): void;
}

const DeletedResourcesModal = lazyComponent(
  async () => (await import('./DeletedResourcesModal.tsx')).DeletedResourcesModal,
);

export const openTrash = (data: DeletedResourcesModalData = {}) =>
  toggleGlobalModal({ opened: true, component: DeletedResourcesModal, data: { ...data } });
