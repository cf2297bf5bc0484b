/** Opens the forms in which snippets are created and changed, from any screen of the dashboard. */
import type { Id, SnippetType } from '#shared/records.ts';
import { toggleGlobalModal } from '../../foundation/actions/modalActions.ts';
import { lazyComponent } from '../../ui/lazyComponent.tsx';
import type { Snippet } from './snippetRecords.ts';

/** First values of the form. */
export interface ResourcePrefill {
  name?: string;
  key?: string;
  prefix?: string;
  type?: SnippetType;
  value?: string;
  /** The phrase that it was made of, and how often the user had typed that. */
  minerHash?: string | null;
  count?: number;
}

export interface CreateResourceModalData {
  prefill?: ResourcePrefill | null;
  /** After a creation: the opener's list is out of date. */
  updateResourcesTable?(created: Snippet): void;
  onCreated?(created: Snippet): void;
}

export interface EditResourceModalData {
  resourceId: Id;
  updateResourcesTable?(): void;
}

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
