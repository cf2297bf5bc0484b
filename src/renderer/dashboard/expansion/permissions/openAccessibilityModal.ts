/** Opens the guide to macOS's Accessibility permission. */
import { toggleGlobalModal } from '#renderer/foundation/actions/modalActions.ts';
import type { WindowStore } from '#renderer/foundation/store.ts';
import { lazyComponent } from '#renderer/ui/lazyComponent.tsx';
import { isDialogWanted } from '#renderer/ui/turns.ts';
import { isA11yModalMounted } from './macA11yFlags.ts';

const AccessibilityModal = lazyComponent(async () => (await import('./AccessibilityModal.tsx')).default);

export const isAccessibilityModalOpen = (store: WindowStore): boolean => {
  const { opened, component } = store.getState().modalReducer;
  return isA11yModalMounted() || (opened && component === AccessibilityModal);
};

/** Answers whether it is there; what the user has opened is not taken away. */
export const openAccessibilityModal = (store: WindowStore): boolean => {
  if (isAccessibilityModalOpen(store)) return true;
  // The tutorial asks for the permission in its own way.
  if (store.getState().modalReducer.opened || isDialogWanted('tutorial')) return false;
  void store.dispatch(
    toggleGlobalModal({ opened: true, component: AccessibilityModal, preventEscapeKeyDown: true }),
  );
  return true;
};
