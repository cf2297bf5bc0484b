import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { Id } from '#shared/records.ts';

export interface CompanyFormData {
  updateCompanyTable(): unknown;
  /** The company that is changed; left out, a new one is made. */
  companyId?: Id;
}

const CompanyDialog = lazyComponent(async () => (await import('./CompanyDialog.tsx')).default);

export const openCompanyForm = (data: CompanyFormData) =>
  toggleGlobalModal({ opened: true, component: CompanyDialog, data: { ...data } });
