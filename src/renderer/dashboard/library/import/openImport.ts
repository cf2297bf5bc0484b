import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { ImportSnippetsModalData } from './useImport.ts';

const ImportSnippetsModal = lazyComponent(
  async () => (await import('./ImportSnippetsModal.tsx')).ImportSnippetsModal,
);

export const openImport = (data: ImportSnippetsModalData = {}) =>
  toggleGlobalModal({ opened: true, component: ImportSnippetsModal, data: { ...data } });
