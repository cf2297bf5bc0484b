import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { CompanyFormData } from './CompanyDialog.tsx';

const CompanyDialog = lazyComponent(async () => (await import('./CompanyDialog.tsx')).default);

export const openCompanyForm = (data: CompanyFormData) =>
  toggleGlobalModal({ opened: true, component: CompanyDialog, data: { ...data } });
