import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import type { TriggerFormData } from './TriggerForm.tsx';

const TriggerForm = lazyComponent(async () => (await import('./TriggerForm.tsx')).default);

export const openTriggerForm = (data: TriggerFormData) =>
  toggleGlobalModal({ opened: true, component: TriggerForm, data: { ...data } });
