/** Opens the forms in which snippets are created and changed, from any screen of the dashboard. */
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { CreateResourceModalData, EditResourceModalData } from './snippetFormData.ts';

const CreateResourceModal = lazyComponent(async () => (await import('./CreateResourceModal.tsx')).default);
const EditResourceModal = lazyComponent(async () => (await import('./EditResourceModal.tsx')).default);

/** So that the first form opens at once. */
export const preloadSnippetForms = (): void => {
  for (const { preload } of [CreateResourceModal, EditResourceModal]) preload().catch(() => {});
};

// The forms ask before they throw away what was typed, so they hear Escape themselves.
const open = (component: typeof CreateResourceModal, data: object) =>
  toggleGlobalModal({ opened: true, component, data: { ...data }, preventEscapeKeyDown: true });

export const openCreateSnippet = (data: CreateResourceModalData = {}) => open(CreateResourceModal, data);
export const openEditSnippet = (data: EditResourceModalData) => open(EditResourceModal, data);
