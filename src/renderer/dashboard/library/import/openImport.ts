import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import type { ImportCommitResult } from '#renderer/snippets/snippetImport.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

export interface ImportSnippetsModalData {
  /** The library behind the dialog is out of date. */
  updateResourcesTable?(): void;
  onImported?(
    outcome: Required<
      Pick<ImportCommitResult, 'imported' | 'skippedExisting' | 'skippedDuplicate' | 'failed'>
    >,
  ): void;
}

const ImportSnippetsModal = lazyComponent(
  async () => (await import('./ImportSnippetsModal.tsx')).ImportSnippetsModal,
);

export const openImport = (data: ImportSnippetsModalData = {}) =>
  toggleGlobalModal({ opened: true, component: ImportSnippetsModal, data: { ...data } });
