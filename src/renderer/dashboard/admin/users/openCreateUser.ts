import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { CreateUserData } from './CreateUserModalWrapper.tsx';

const CreateUserModalWrapper = lazyComponent(
  async () => (await import('./CreateUserModalWrapper.tsx')).default,
);

export const openCreateUser = (data: CreateUserData) =>
  toggleGlobalModal({ opened: true, component: CreateUserModalWrapper, data: { ...data } });
