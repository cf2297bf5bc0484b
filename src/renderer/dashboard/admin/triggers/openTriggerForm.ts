import type { AdminTrigger } from '#renderer/dashboard/data/adminRecords.ts';
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';

export interface TriggerFormData {
  reload(): unknown;
  /** The hotkey choice that is changed; left out, a new one is made. */
  triggerToEdit?: AdminTrigger;
}

const TriggerForm = lazyComponent(async () => (await import('./TriggerForm.tsx')).default);

export const openTriggerForm = (data: TriggerFormData) =>
  toggleGlobalModal({ opened: true, component: TriggerForm, data: { ...data } });
