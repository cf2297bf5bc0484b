import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { CompanyModalData } from './CreateCompanyUserModalWrapper.tsx';

const CreateCompanyUserModalWrapper = lazyComponent(
  async () => (await import('./CreateCompanyUserModalWrapper.tsx')).default,
);
const CreateCompanyInvitationModalWrapper = lazyComponent(
  async () => (await import('./CreateCompanyInvitationModalWrapper.tsx')).default,
);

export const openCreateCompanyUser = (data: CompanyModalData) =>
  toggleGlobalModal({ opened: true, component: CreateCompanyUserModalWrapper, data: { ...data } });
export const openCreateInvitation = (data: CompanyModalData) =>
  toggleGlobalModal({ opened: true, component: CreateCompanyInvitationModalWrapper, data: { ...data } });
